export type CalendarView = 'month' | 'week' | 'day' | 'list'

/** One thing on a calendar. */
export interface CalendarEntry<Item = unknown> {
  id: string
  title: string
  start: Date
  /** Where it ends, itself outside; a whole day without one covers its day. */
  end?: Date
  allDay?: boolean
  /** Letters that order what stands on one day. */
  order?: string
  /** The colour of its ground; it is drawn with white text. */
  color?: string
  classes?: readonly string[]
  /** Shades its days behind the others. */
  background?: boolean
  /** Cannot be dragged or stretched, even where others can. */
  fixed?: boolean
  /** What it stands for. */
  item: Item
}

/** Stretches of time end before `end`. */
export interface Stretch {
  start: Date
  end: Date
  /** Whole days, from midnight to midnight. */
  allDay: boolean
}

export interface Move<Item = unknown> extends Stretch {
  entry: CalendarEntry<Item>
  /** It was not put elsewhere, but made longer or shorter. */
  stretched: boolean
  /** Puts it back where it was. */
  undo: () => void
}
