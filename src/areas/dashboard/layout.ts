import { sessionKey } from '@/core/session'

/** Whether two cards have the full width (1) or not (0): the clients' activity, and the next appointments. */
export const dashboardView = sessionKey<readonly [activity: 0 | 1, next: 0 | 1]>('dashboardView', {
  keep: 'account',
  default: [0, 0],
})

export const CARDS = ['activity', 'next', 'unplanned', 'behind'] as const
export type CardName = (typeof CARDS)[number]

/** The order of the cards. The appointments come first on phones, and if only the appointments have the full width. */
export const orderOfCards = ([activity, next]: readonly number[], isPhone: boolean): readonly CardName[] => {
  if (isPhone) return ['next', 'unplanned', 'behind', 'activity']
  return next && !activity ? ['next', 'activity', 'unplanned', 'behind'] : CARDS
}

export const isExpanded = (card: CardName) => {
  const [activity, next] = dashboardView.value
  return !!{ activity, next, unplanned: 0, behind: 0 }[card]
}

export const expand = (card: 'activity' | 'next', wide: boolean) => {
  const [activity, next] = dashboardView.value
  const one = wide ? 1 : 0
  dashboardView.set(card === 'activity' ? [one, next] : [activity, one])
}
