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
