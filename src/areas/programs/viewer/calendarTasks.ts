import type { CalEvent } from '@/both/contract/calEvents'
import type { ProgramOfClient } from '@/both/contract/clients'
import type { DayTask } from '@/both/contract/programs'
import { formatHour } from '@/core/helpers/dateTime'
import { dayAfter, plannedAt, plannedDay, type Day } from '@/core/helpers/days'
import { programDays } from '../programDays'

/**
 * Converts an event in a client's calendar to a task. Returns null for events that clients do not see in their program:
 * messages, forms, and tasks that concern only the trainer.
 */
const taskOf = (event: CalEvent): DayTask | null => {
  const { _id: id, type, title, date, description, notes, payload = {} } = event
  switch (type) {
    case 'workout':
      return event.workout ? { id, type, title, workout: event.workout } : null
    case 'cardio':
      return { id, type, title, activity: event.activity ?? '', cardioText: event.cardioText }
    case 'bodyStats':
    case 'bodyPhoto':
      return { id, type, title }
    case 'videoSession': {
      const { url = '', videoSessionId = '' } = event
      return { id, type, title, video: { title, url, videoSessionId, description, notes } }
    }
    case 'liveSession': {
      const { duration = 0, sessionType = 'online', details, joinURL, categorySession } = payload
      const session = { duration, sessionType, details, joinURL, categorySession }
      return { id, type, title, session: { ...session, title, date: formatHour(date) } }
    }
    case 'registerActivity':
    case 'programMsg':
    case 'programForm':
    case 'nextProgramStart':
    case 'archiveClient':
      return null
  }
}

/**
 * Returns the tasks for each day of a client's program, as they are in the client's calendar. The tasks can differ from
 * the program in the library, because the trainer may have changed the tasks for this client.
 */
export const tasksOnCalendar = (
  events: readonly CalEvent[],
  { idClientProgram, ...program }: ProgramOfClient,
): DayTask[][] => {
  const byDay = new Map<Day, DayTask[]>()
  const own = events.filter(event => event.idClientProgram === idClientProgram)
  for (const event of own.sort((one, other) => plannedAt(one).getTime() - plannedAt(other).getTime())) {
    const [day, task] = [plannedDay(event), taskOf(event)]
    if (task) byDay.set(day, [...(byDay.get(day) ?? []), task])
  }
  const days: DayTask[][] = []
  const { start, end } = programDays(program)
  for (let day = start; day < end; day = dayAfter(day)) days.push(byDay.get(day) ?? [])
  return days
}
