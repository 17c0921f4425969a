import type { Period, RenewalRule } from './contract/vouchers'
import { daysAfter, monthsAfter } from './days'

const after = (day: string, number: number, period: Period) =>
  period === 'weeks' ? daysAfter(day, 7 * number) : monthsAfter(day, number)

/** How long a voucher is renewed if its rule contains no limit. */
export const TWO_YEARS = { renewForNumber: '24', renewForPeriod: 'months' } as const

/**
 * Calculates the renewal of a voucher that the client gets today. `nextDate` is the day of the first renewal, and
 * `until` the day on which the renewals end. Without `renewOn`, the renewals are on the same day of the week or month
 * as today.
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
