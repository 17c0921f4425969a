import type { LiveSession } from '@/both/contract/liveSessions'
import { groupBy } from '@/both/groupBy'

/**
 * Groups changes of sessions that are reported together: changes of the same kind (`kindOf`) to the sessions of a
 * series, even if their titles differ, or to sessions with the same title.
 */
export function groupBySeries<T extends { session: LiveSession }>(
  items: readonly T[],
  kindOf: (item: T) => string,
) {
  const titles = new Map(items.toReversed().map(({ session }) => [session.repeatSession, session.title]))
  return groupBy(items, item => {
    const { repeatSession, title } = item.session
    return `${kindOf(item)} ${repeatSession ? titles.get(repeatSession) : title}`
  })
}
