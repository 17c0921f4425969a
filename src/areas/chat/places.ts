import type { Partner } from './conversations'

const timeOf = ({ conversation }: Partner) => conversation?.lastMessageDate?.getTime() ?? 0

/**
 * News come first, and then whatever was written last. News that are read keep their place until more is written, so
 * that the list does not move under a finger.
 */
export const keptPlaces = () => {
  const news = new Map<string, number>()
  const isNews = (partner: Partner) => partner.isUnread || news.get(partner.id) === timeOf(partner)

  /** What is read may fall out of a list that is not complete: `opened` stays in it. */
  return (partners: readonly Partner[], opened?: Partner) => {
    for (const partner of partners) if (partner.isUnread) news.set(partner.id, timeOf(partner))
    const isMissing = opened && isNews(opened) && !partners.some(({ id }) => id === opened.id)
    return [...partners, ...(isMissing ? [opened] : [])].sort(
      (one, other) => Number(isNews(other)) - Number(isNews(one)) || timeOf(other) - timeOf(one),
    )
  }
}
