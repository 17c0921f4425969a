export type CalendarView = 'month' | 'week' | 'day' | 'list'

export interface CalendarEntry<Item = unknown> {
  id: string
  title: string
  start: Date
  /** The first moment after the entry. With `allDay` and without `end`, the entry lasts one day. */
  end?: Date
  allDay?: boolean
  /** The entries of a day are sorted by this text. Entries with the same text are sorted by their start. */
  order?: string
  /** The background color. The text on it is white. */
  color?: string
  classes?: readonly string[]
  /** Shades the days of the entry, behind the other entries. */
  background?: boolean
  /** The entry cannot be dragged or stretched, even if others can. */
  fixed?: boolean
  /** The data that the entry stands for, such as a workout. The calendar does not use this data. */
  item: Item
}

/** A period of time. `end` is the first moment after the period. */
export interface Period {
  start: Date
  end: Date
  /** The period consists of whole days, from midnight to midnight. */
  allDay: boolean
}

/** An entry that the user has dragged or stretched, with its new time. */
export interface Move<Item = unknown> extends Period {
  entry: CalendarEntry<Item>
  /** The entry was not moved, but made longer or shorter. */
  stretched: boolean
  /** Shows the entry where it was before, for example if the move could not be saved. */
  undo: () => void
}
