import type { CalendarEntry, CalendarView } from './entries'

/** The widget's names of the views. */
export const VIEWS: Record<CalendarView, string> = {
  month: 'dayGridMonth',
  week: 'timeGridWeek',
  day: 'timeGridDay',
  list: 'listWeek',
}

export interface Shown {
  start: Date
  end: Date
  view: { title: string; currentStart: Date; currentEnd: Date }
}

/** An entry as the widget takes it. What it stands for stays outside: the widget copies what it gets. */
export const inputOf = ({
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

/** "09:00–10:30". Every frame of a drag writes the times of all entries, for which the browser's own way is slow. */
export const hoursOf = ({ start, end }: { start: Time; end?: Time | null }) =>
  end ? `${timeOf(start)}–${timeOf(end)}` : timeOf(start)
