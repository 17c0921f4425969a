import type { CalEvent } from '@/both/contract/calEvents'
import { plannedDay, startOfDay } from '@/core/helpers/days'
import type { CalendarEntry } from '@/kit/calendar'
import { colorOfType } from '@/areas/session-types'
import { iconOf, KINDS, linesOf, type ItemType } from '@/areas/tasks'
import type { IconName } from '@/kit/icons'

/** What a calendar draws of one item: see `ClientEntry`. */
export interface EntryFace {
  /** The document behind it. */
  eventoID: string
  type: ItemType | 'subscription' | 'program' | 'reminder'
  icon: IconName
  /** Of a message: the title, and below it how it begins. */
  lines?: readonly string[]
  color: string
  /** The colour of a session's type. */
  className?: string
  completed: boolean
  /** The client has written a comment on the result. */
  report: boolean
}
export type ClientCalendarEntry = CalendarEntry<EntryFace>

/** An event, or a plan for the meals of a day. */
export type CalendarItem = Pick<
  CalEvent,
  '_id' | 'title' | 'msgText' | 'day' | 'date' | 'completed' | 'payload' | 'workout' | 'programOrigin'
> & {
  type: ItemType
  /** Of a day's meals. */
  nutritionPlanId?: string
}

/** Of a next program only the one that is still to come is shown. */
const isOver = ({ type, completed }: CalendarItem) => type === 'nextProgramStart' && completed

/** The entry for a month on a wide screen. */
export const generateEventElement = (item: CalendarItem): ClientCalendarEntry | undefined => {
  const kind = KINDS[item.type]
  if (!kind || isOver(item)) return undefined
  return {
    id: item._id,
    title: linesOf(item).join(': '),
    start: startOfDay(plannedDay(item)),
    allDay: true,
    order: kind.order,
    item: {
      eventoID: item._id,
      type: item.type,
      icon: iconOf(item),
      color: kind.color,
      lines: item.type === 'programMsg' ? linesOf(item) : undefined,
      className: item.type === 'liveSession' ? colorOfType(item.payload?.categorySession) : undefined,
      completed: item.completed,
      report: !!item.workout?.resultGeneral?.comments,
    },
  }
}

const NOT_ON_PHONES: readonly ItemType[] = ['nextProgramStart', 'programMsg', 'programForm', 'archiveClient']

/** On the client's phone: tasks alone, and with titles only for videos. */
export const generateEventElement_mobile = (item: CalendarItem) => {
  const entry = NOT_ON_PHONES.includes(item.type) ? undefined : generateEventElement(item)
  return entry && { ...entry, title: item.type === 'videoSession' ? entry.title : '' }
}

/** Shades the day on which the next program starts. */
export const generateEventBackground = (item: CalendarItem): ClientCalendarEntry | undefined => {
  const entry = item.type === 'nextProgramStart' ? generateEventElement(item) : undefined
  return entry && { ...entry, id: `${item._id} background`, title: '', background: true }
}

/** For phones, which have room for one mark of each kind on a day. It is done when all of them are. */
export const onePerKind = (entries: readonly ClientCalendarEntry[]) => {
  const marks = new Map<string, ClientCalendarEntry>()
  for (const entry of entries) {
    const { type, icon, className } = entry.item
    const key = entry.background || entry.end ? entry.id : [+entry.start, type, icon, className].join()
    const other = marks.get(key)
    marks.set(key, other ? together(other, entry) : entry)
  }
  return [...marks.values()]
}
const together = (one: ClientCalendarEntry, other: ClientCalendarEntry): ClientCalendarEntry => ({
  ...one,
  title: `${one.title}, ${other.title}`,
  item: { ...one.item, completed: one.item.completed && other.item.completed },
})
