import type { Period, RenewalRule } from './contract/vouchers'
import { daysAfter } from './days'

/** A day of the month that lies so many months ahead: its last one, where it has fewer days. */
const inMonthsAfter = (day: string, months: number, wanted = new Date(day).getUTCDate()) => {
  const [year, month] = day.split('-').map(Number) as [number, number]
  const last = new Date(Date.UTC(year, month + months, 0)).getUTCDate()
  return new Date(Date.UTC(year, month - 1 + months, Math.min(wanted, last))).toISOString().slice(0, 10)
}

const after = (day: string, number: number, period: Period) =>
  period === 'weeks' ? daysAfter(day, 7 * number) : inMonthsAfter(day, number)

/** On which day a pack that is given today is renewed, and until which day renewals go on. */
export function getNextVoucherRenewDate(renew: RenewalRule, today: string) {
  const { renewEveryNumber, renewPeriod, renewOn, renewForNumber, renewForPeriod = 'months' } = renew
  const every = Number(renewEveryNumber)
  const inWeeks = daysAfter(today, 7 * every)
  const nextDate =
    renewPeriod === 'weeks'
      ? daysAfter(inWeeks, Number(renewOn) - new Date(inWeeks).getUTCDay())
      : inMonthsAfter(today, every, Number(renewOn))
  return {
    nextDate,
    until: after(today, Number(renewForNumber ?? 24), renewForNumber ? renewForPeriod : 'months'),
  }
}
