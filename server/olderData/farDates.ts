import { FIRST_MOMENT, LAST_MOMENT } from '@/both/bounds'
import type { Table } from '@/both/tables'
import { db, findByText } from '../store/store'
import { now } from '../time/clock'

const digits = (count: number) => '[0-9]'.repeat(count)
/** Patterns for the texts of documents with dates that are invalid or may be out of range. */
const FAR = [`[3-9]${digits(13)}`, digits(15), `-${digits(13)}`, 'null'].map(time => `*"$date":${time}*`)

const withinDays = (date: Date) =>
  new Date(Math.min(Math.max(date.getTime(), FIRST_MOMENT.getTime()), LAST_MOMENT.getTime()))

/**
 * Moves dates into the allowed range. An invalid `date` becomes the current time, because an item without a valid
 * `date` could be neither shown nor deleted.
 */
function correctDates(holder: object, present: Date) {
  const fields = holder as Record<string, unknown>
  for (const [name, value] of Object.entries(fields)) {
    if (value instanceof Date) {
      if (!Number.isNaN(value.getTime())) fields[name] = withinDays(value)
      else if (name === 'date') fields[name] = present
    } else if (typeof value === 'object' && value) correctDates(value, present)
  }
}

/**
 * Corrects dates out of range, which earlier versions of the application accepted. One such date was enough to make a
 * whole list unreadable.
 */
export function correctFarDates() {
  const present = now()
  for (const [collection, id] of findByText(FAR))
    (db[collection] as unknown as Table<{ _id: string }>).change(id, draft => correctDates(draft, present))
}
