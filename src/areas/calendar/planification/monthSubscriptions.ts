import { subscribe } from '@/core/connection'
import { today, type Day } from '@/core/helpers/days'

/**
 * Returns the arguments of a subscription to one month of a client's calendar: the month of `day`, or `months` later.
 */
export const monthArgs = (clientId: string, day: Day, months = 0): [string, Date, Date] => {
  const [year, month] = day.split('-').map(Number) as [number, number]
  const first = month - 1 + months
  return [clientId, new Date(year, first), new Date(year, first + 1)]
}

/** Loads the data of a client's calendar while the page itself is still loading. */
export const preloadClientMonth = ({ clientId }: { clientId?: unknown }) => {
  if (typeof clientId !== 'string') return
  const month = monthArgs(clientId, today())
  subscribe('clientProfileByID', () => [clientId])
  subscribe('allCalEventsPerClient', () => month)
  subscribe('allRemindersPerClient', () => month)
  subscribe('calEventsNutrition', () => [clientId])
  subscribe('getAllSessionTypes')
}
