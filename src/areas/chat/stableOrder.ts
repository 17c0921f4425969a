import type { Partner } from './conversations'

const timeOf = ({ conversation }: Partner) => conversation?.lastMessageDate?.getTime() ?? 0

/**
 * Sorts conversations: unread conversations first, then by the last message. A conversation that was read keeps its
 * position until a new message arrives, so that the list does not change while the user clicks.
 */
export const stableOrder = () => {
  const unreadTimes = new Map<string, number>()
  const countsAsUnread = (partner: Partner) =>
    partner.isUnread || unreadTimes.get(partner.id) === timeOf(partner)

  /**
   * `opened` is the open conversation. It stays in the list after it was read, even if `partners` no longer contains
   * it.
   */
  return (partners: readonly Partner[], opened?: Partner) => {
    for (const partner of partners) if (partner.isUnread) unreadTimes.set(partner.id, timeOf(partner))
    const isMissing = opened && countsAsUnread(opened) && !partners.some(({ id }) => id === opened.id)
    return [...partners, ...(isMissing ? [opened] : [])].sort(
      (one, other) =>
        Number(countsAsUnread(other)) - Number(countsAsUnread(one)) || timeOf(other) - timeOf(one),
    )
  }
}
