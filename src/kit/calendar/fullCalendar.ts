/** Converts entries, views and times for the calendar library. */
import type { CalendarEntry, CalendarView } from './entries'

/** The names of the views in the calendar library. */
export const FULL_CALENDAR_VIEWS: Record<CalendarView, string> = {
  month: 'dayGridMonth',
  week: 'timeGridWeek',
  day: 'timeGridDay',
  list: 'listWeek',
}

export interface ShownDates {
  start: Date
  end: Date
  view: { title: string; currentStart: Date; currentEnd: Date }
}

/** Returns an entry in the library's format, without `item`, because the library copies everything it gets. */
export const toFullCalendarEvent = ({
  id,
  title,
  start,
  end,
  allDay,
  order,
  color,
  classes,
  background,
  fixed,
}: CalendarEntry) => ({
  id,
  title,
  start,
  end,
  allDay,
  order,
  color,
  className: classes?.join(' '),
  display: background ? 'background' : undefined,
  ...(fixed && { editable: false }),
})

interface Time {
  hour: number
  minute: number
}
const timeOf = ({ hour, minute }: Time) => [hour, minute].map(part => String(part).padStart(2, '0')).join(':')

/**
 * Returns a text such as "09:00–10:30". While the user drags, this runs for all entries in every frame, and the
 * browser's own formatting would be too slow.
 */
export const formatTimes = ({ start, end }: { start: Time; end?: Time | null }) =>
  end ? `${timeOf(start)}–${timeOf(end)}` : timeOf(start)
