import { fullName } from '@/both/people'
import { now } from '../time/clock'
import { db } from '../store/store'
import type { SessionActivity } from '@/both/contract/agendaItems'
import { clientId, COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

const RECENT_TASKS: [type: string, title: string][] = [
  ['workout', 'Fuerza en casa'],
  ['cardio', 'Rodaje suave de 5 km'],
  ['bodyStats', ''],
  ['workout', 'Pierna y glúteo, con mucha calma en la bajada y sin prisa entre series'],
  ['programForm', '¿Qué tal la semana?'],
  ['videoSession', 'Movilidad de cadera'],
  ['bodyPhoto', ''],
]
const MINUTE = 60_000

/** Writes the tasks that clients have completed recently, the newest first. */
export function writeRecentTasks() {
  for (let at = 0; at < 18; at++) {
    const [type, title] = RECENT_TASKS[at % RECENT_TASKS.length]!
    const date = new Date(now().getTime() - (12 + 35 * at * at) * MINUTE)
    db.RecentTasks.insert({ clientId: clientId((at * 5) % 40), date, type, title })
  }
}

/** Writes a recent visit of one team member. The other team member has never opened the application. */
export function writeVisits() {
  const { userId } = db.Professionals.findOne(COLLABORATORS[0])!
  const use = { userAgent: '', version: '', timeZone: 'Europe/Madrid', offset: 0 }
  db.Activity.insert({ ...use, userId: userId!, date: daysFromNow(-1) })
}

/** Writes the history of a few sessions, such as bookings and changes, the newest entry first. */
export function writeHistory() {
  const types: SessionActivity['type'][] = ['book', 'cancel', 'edit', 'queue_up', 'create', 'book', 'delete']
  const sessions = db.LiveSessions.find({ removed: false })
  types.concat(types).forEach((type, at) => {
    const { participantsLog: _log, ...liveSession } = sessions[(at * 5) % sessions.length]!
    const person = db.Clients.findOne(clientId(at))!
    const { title, date, participants = [] } = liveSession
    const isBooking = ['book', 'cancel', 'queue_up'].includes(type)
    db.ActivityHistory.insert({
      professionalId: PROFESSIONAL,
      type,
      doneBy: isBooking && at % 2 ? 'client' : 'professional',
      ownerName: 'Laura Moreno Gil',
      ...(isBooking && { clientId: person._id, clientName: fullName(person) }),
      ...(type === 'edit' && {
        beforeEdited: {
          title,
          date: new Date(date.getTime() - 60 * MINUTE),
          participants: [...participants, ''],
        },
      }),
      recurrent: type === 'delete',
      liveSession,
      createdAt: new Date(now().getTime() - (25 + 70 * at * at) * MINUTE),
    })
  })
}
