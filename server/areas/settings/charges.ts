import type { Plan } from '@/both/contract/products'
import type { Client } from '@/both/contract/clients'
import { monthsAfter } from '@/both/days'
import { dayIn } from '../../time/timeZones'

interface Period {
  from: string
  to: string
  zone: string
  /** Of these days, others have what was due. */
  isCounted?: (day: string) => boolean
}

/** How often a client's plan was due between two days, both included, and whether one of them was the first time. */
export function chargesBetween(
  { subscriptionData, createdAt }: Pick<Client, 'subscriptionData' | 'createdAt'>,
  { frecuency }: Pick<Plan, 'frecuency'>,
  { from, to, zone, isCounted = () => true }: Period,
) {
  const begun = subscriptionData.planActiveDate ?? subscriptionData.start_date ?? createdAt
  if (!begun) return { first: 0, later: 0 }
  const start = dayIn(zone, begun)
  const over = endOf(subscriptionData)
  const isDue = (day: string) => from <= day && (!over || day < dayIn(zone, over)) && isCounted(day)
  const step = Math.max(1, Math.trunc(Number(frecuency)) || 1)
  let later = 0
  for (let months = step, day = monthsAfter(start, step); day <= to; day = monthsAfter(start, months)) {
    if (isDue(day)) later++
    months += step
  }
  return { first: start <= to && isDue(start) ? 1 : 0, later }
}

/** From then on nothing is due. */
const endOf = ({
  ended_at,
  cancel_at_period_end,
  current_period_end,
  canceled_at,
  status,
}: Client['subscriptionData']) =>
  ended_at ??
  (cancel_at_period_end ? current_period_end : undefined) ??
  (status === 'canceled' ? canceled_at : undefined)
