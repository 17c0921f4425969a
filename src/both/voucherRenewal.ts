import type { Period, RenewalRule } from './contract/vouchers'
import { daysAfter, monthsAfter } from './days'

const after = (day: string, number: number, period: Period) =>
  period === 'weeks' ? daysAfter(day, 7 * number) : monthsAfter(day, number)

/** How long vouchers are renewed without further payments, unless their rule says otherwise. */
export const TWO_YEARS = { renewForNumber: '24', renewForPeriod: 'months' } as const

/**
 * Returns the day on which a voucher given today is renewed, and the day until which renewals continue. If the rule has
 * no day of the week or month, today's is used.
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
