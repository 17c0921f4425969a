/**
 * Converts the items of a client's calendar to the entries that the month shows. Used by the client's own calendar, and
 * by the trainer's view of it.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import { plannedDay, startOfDay } from '@/core/helpers/days'
import type { CalendarEntry } from '@/kit/calendar'
import { colorOfType } from '@/areas/session-types'
import { iconOf, KINDS, linesOf, type ItemType } from '@/areas/tasks'
import type { IconName } from '@/kit/icons'

/** The data that `ClientEntry` needs to draw an item. */
export interface ClientEntryData {
  /** The id of the item, or of the program or reminder. Empty for the dates of the subscription. */
  eventoID: string
  type: ItemType | 'subscription' | 'program' | 'reminder'
  icon: IconName
  /** For messages: the title, and the beginning of the text. For nutrition plans and forms: their name. */
  lines?: readonly string[]
  /** Only for nutrition plans and forms: their title. Only screen readers read it, because the icon says the same. */
  hiddenTitle?: string
  color: string
  /** Only for sessions: the CSS class with the color of the session type. */
  className?: string
  completed: boolean
  /** The client has commented on the result. */
  report: boolean
}
export type ClientCalendarEntry = CalendarEntry<ClientEntryData>

/** A task on the calendar, or the nutrition plan of a day. */
export type CalendarItem = Pick<
  CalEvent,
  '_id' | 'title' | 'msgText' | 'day' | 'date' | 'completed' | 'payload' | 'workout' | 'programOrigin'
> & {
  type: ItemType
  /** The team member who has planned the item. */
  professionalId?: string
  /** Only for nutrition plans. */
  nutritionPlanId?: string
}

/** Whether the item announces a program that has already started. The calendar hides such items. */
const isStartedProgram = ({ type, completed }: CalendarItem) => type === 'nextProgramStart' && completed

/** Items of these types have the same title, so a narrow day has to show their name. */
const SHOWN_BY_NAME: readonly ItemType[] = ['nutritionPlan', 'programForm']

/** Returns the entry of an item in a month. Undefined for items that the calendar does not show. */
export const generateEventElement = (item: CalendarItem): ClientCalendarEntry | undefined => {
  const kind = KINDS[item.type]
  if (!kind || isStartedProgram(item)) return undefined
  const lines = linesOf(item)
  const isShownByName = SHOWN_BY_NAME.includes(item.type) && lines.length > 1
  return {
    id: item._id,
    title: lines.join(': '),
    start: startOfDay(plannedDay(item)),
    allDay: true,
    order: kind.order,
    item: {
      eventoID: item._id,
      type: item.type,
      icon: iconOf(item),
      color: kind.color,
      lines: isShownByName ? lines.slice(1) : item.type === 'programMsg' ? lines : undefined,
      hiddenTitle: isShownByName ? lines[0] : undefined,
      className: item.type === 'liveSession' ? colorOfType(item.payload?.categorySession) : undefined,
      completed: item.completed,
      report: !!item.workout?.resultGeneral?.comments,
    },
  }
}

const NOT_ON_PHONES: readonly ItemType[] = ['nextProgramStart', 'programMsg', 'programForm', 'archiveClient']

/**
 * Returns the entry of an item for phones, where only videos have a title. Undefined for items that phones do not show.
 */
export const generateEventElement_mobile = (item: CalendarItem) => {
  const entry = NOT_ON_PHONES.includes(item.type) ? undefined : generateEventElement(item)
  return entry && { ...entry, title: item.type === 'videoSession' ? entry.title : '' }
}

/** Returns a background color for the day on which the next program starts. Undefined for all other items. */
export const generateEventBackground = (item: CalendarItem): ClientCalendarEntry | undefined => {
  const entry = item.type === 'nextProgramStart' ? generateEventElement(item) : undefined
  return entry && { ...entry, id: `${item._id} background`, title: '', background: true, color: '#00f' }
}

/**
 * Combines the entries of a day that have the same kind, because phones have no space for more. The combined entry is
 * completed when all of these entries are completed.
 */
export const combineByKind = (entries: readonly ClientCalendarEntry[]) => {
  const marks = new Map<string, ClientCalendarEntry>()
  for (const entry of entries) {
    const { type, icon, className } = entry.item
    const key = entry.background || entry.end ? entry.id : [+entry.start, type, icon, className].join()
    const other = marks.get(key)
    marks.set(key, other ? combineTwo(other, entry) : entry)
  }
  return [...marks.values()]
}
const combineTwo = (one: ClientCalendarEntry, other: ClientCalendarEntry): ClientCalendarEntry => ({
  ...one,
  title: `${one.title}, ${other.title}`,
  item: { ...one.item, completed: one.item.completed && other.item.completed },
})
