import type { LiveSession } from '@/both/contract/liveSessions'
import { groupBy } from '@/both/groupBy'

/**
 * Groups changes of sessions, so that each group can be reported as one change. The changes in a group are of the same
 * kind (`kindOf`), and their sessions belong to the same series or have the same title.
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
