import type { Partner } from './conversations'

const timeOf = ({ conversation }: Partner) => conversation?.lastMessageDate?.getTime() ?? 0

/**
 * Sorts conversations: unread ones first, then by their last message. A conversation that was read keeps its place
 * until a new message arrives, so that the list does not change while the user clicks.
 */
export const stableOrder = () => {
  const news = new Map<string, number>()
  const isNews = (partner: Partner) => partner.isUnread || news.get(partner.id) === timeOf(partner)

  /**
   * `opened` is the open conversation. It stays in the list after it was read, even if `partners` no longer contains
   * it.
   */
  return (partners: readonly Partner[], opened?: Partner) => {
    for (const partner of partners) if (partner.isUnread) news.set(partner.id, timeOf(partner))
    const isMissing = opened && isNews(opened) && !partners.some(({ id }) => id === opened.id)
    return [...partners, ...(isMissing ? [opened] : [])].sort(
      (one, other) => Number(isNews(other)) - Number(isNews(one)) || timeOf(other) - timeOf(one),
    )
  }
}
