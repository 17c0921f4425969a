import type { LiveSession } from '@/both/contract/liveSessions'
import { grouped } from '@/both/grouped'

/** Gives together what is told once: all dates of a series, also one with a title of its own, and others of one title. */
export function inSeries<T extends { session: LiveSession }>(
  items: readonly T[],
  kindOf: (item: T) => string,
) {
  const titles = new Map(items.toReversed().map(({ session }) => [session.repeatSession, session.title]))
  return grouped(items, item => {
    const { repeatSession, title } = item.session
    return `${kindOf(item)} ${repeatSession ? titles.get(repeatSession) : title}`
  })
}
