import type { Period, RenewalRule } from './contract/vouchers'
import { daysAfter, monthsAfter } from './days'

const after = (day: string, number: number, period: Period) =>
  period === 'weeks' ? daysAfter(day, 7 * number) : monthsAfter(day, number)

/** How long a pack is renewed that no further payments bring, unless its rule says it. */
export const TWO_YEARS = { renewForNumber: '24', renewForPeriod: 'months' } as const

/**
 * On which day a pack that is given today is renewed, and until which day renewals go on. Without a day of its own, the
 * rule goes by today's.
 */
export function getNextVoucherRenewDate(renew: RenewalRule, today: string) {
  const { renewEveryNumber, renewPeriod, renewOn, renewForNumber, renewForPeriod = 'months' } = renew
  const every = Number(renewEveryNumber)
  const inWeeks = daysAfter(today, 7 * every)
  const nextDate =
    renewPeriod === 'weeks'
      ? daysAfter(inWeeks, renewOn ? Number(renewOn) - new Date(inWeeks).getUTCDay() : 0)
      : monthsAfter(today, every, renewOn ? Number(renewOn) : undefined)
  return {
    nextDate,
    until: after(
      today,
      Number(renewForNumber ?? TWO_YEARS.renewForNumber),
      renewForNumber ? renewForPeriod : TWO_YEARS.renewForPeriod,
    ),
  }
}
