import { subscribe } from '@/core/connection'
import { today, type Day } from '@/core/helpers/days'

/** The arguments of a subscription to one month of a client's calendar. `months` is added to the month of `day`. */
export const monthOf = (clientId: string, day: Day, months = 0): [string, Date, Date] => {
  const [year, month] = day.split('-').map(Number) as [number, number]
  const first = month - 1 + months
  return [clientId, new Date(year, first), new Date(year, first + 1)]
}

export const askForClientsMonth = ({ clientId }: { clientId?: unknown }) => {
  if (typeof clientId !== 'string') return
  const month = monthOf(clientId, today())
  subscribe('clientProfileByID', () => [clientId])
  subscribe('allCalEventsPerClient', () => month)
  subscribe('allRemindersPerClient', () => month)
  subscribe('calEventsNutrition', () => [clientId])
  subscribe('getAllSessionTypes')
}
