/** Converts stored vouchers to the values of the voucher form and back, and checks these values. */
import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import type { Period, RenewalRule, VoucherContent } from '@/both/contract/vouchers'
import { daysAfter } from '@/both/days'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { dayAfter, today, type Day } from '@/core/helpers/days'
import { t } from '@/i18n'
import { voucherText } from './texts'

/** The values of the form. Numbers are stored as the text that was typed. */
export interface VoucherValues {
  name: string
  sessions: string
  categorySession: SessionTypeCopy[]
  /** If false, the voucher neither renews nor expires, and the fields below are ignored. */
  showRenewForm: boolean
  action?: 'autorenew' | 'expire'
  renewEveryNumber: string
  renewPeriod?: Period
  renewOn?: string
  duringPeriod: boolean
  renewForNumber: string
  renewForPeriod?: Period
  expireBy?: 'concreteDay' | 'daysAfter'
  lastDay?: Day
  expirationDays: string
}

/**
 * Returns the values of the form for a stored voucher. For a client's voucher, also pass `expirationDays`, because the
 * stored content only has the end date.
 */
export const valuesOf = (
  { name = '', sessions = '', categorySession = [], renew, expirationDate, ...rest }: Partial<VoucherContent>,
  expirationDays = rest.expirationDays ?? '',
): VoucherValues => ({
  name,
  sessions,
  categorySession: [...categorySession],
  showRenewForm: !!(renew || expirationDate || rest.expirationDays),
  action: renew ? 'autorenew' : expirationDate || rest.expirationDays ? 'expire' : undefined,
  renewEveryNumber: renew?.renewEveryNumber ?? '',
  renewPeriod: renew?.renewPeriod,
  renewOn: renew?.renewOn,
  duringPeriod: !!renew?.renewForNumber,
  renewForNumber: renew?.renewForNumber ?? '',
  renewForPeriod: renew?.renewForPeriod,
  expireBy: expirationDate ? 'concreteDay' : rest.expirationDays ? 'daysAfter' : undefined,
  lastDay: expirationDate ? (daysAfter(expirationDate, -1) as Day) : undefined,
  expirationDays,
})

const renewIn = (values: VoucherValues): RenewalRule => {
  const { renewEveryNumber, renewPeriod, renewOn, duringPeriod, renewForNumber, renewForPeriod } = values
  return {
    renewEveryNumber,
    renewPeriod: renewPeriod!,
    ...(renewOn && { renewOn }),
    ...(duringPeriod && { renewForNumber, renewForPeriod }),
  }
}

const endIn = (values: VoucherValues): Partial<VoucherContent> => {
  const { showRenewForm, action, renewPeriod, expireBy, lastDay, expirationDays } = values
  if (!showRenewForm) return {}
  if (action === 'autorenew') return renewPeriod ? { renew: renewIn(values) } : {}
  if (action !== 'expire') return {}
  if (expireBy === 'concreteDay') return lastDay ? { expirationDate: dayAfter(lastDay) } : {}
  return expireBy && expirationDays ? { expirationDays } : {}
}

export const contentIn = (values: VoucherValues): VoucherContent => ({
  name: values.name.trim(),
  sessions: values.sessions.trim(),
  ...(values.categorySession.length && { categorySession: values.categorySession }),
  ...endIn(values),
})

/**
 * The maximum number of weeks or months between two renewals. The voucher of a plan renews at least once for each
 * payment.
 */
export const maxNumPeriod = (period?: Period, frequency?: string) => {
  const months = Number(frequency) || Infinity
  return period === 'weeks' ? Math.min(104, 4 * months) : Math.min(24, months)
}
export const maxNumPeriodFor = (period?: Period) => maxNumPeriod(period)

const isCount = (typed: string, most = 9999) => /^[1-9]\d{0,3}$/.test(typed.trim()) && Number(typed) <= most

type Faults = Partial<Record<keyof VoucherValues, string | false>>

const renewalFaults = (values: VoucherValues, frequency?: string): Faults => {
  const { renewEveryNumber, renewPeriod, renewOn, duringPeriod, renewForNumber, renewForPeriod } = values
  const most = maxNumPeriod(renewPeriod, frequency)
  const mostFor = maxNumPeriodFor(renewForPeriod)
  const faults: Faults = {
    renewEveryNumber:
      !isCount(renewEveryNumber, most) && voucherText(frequency ? 'MOSTPERPAYMENT' : 'TOOMANY', { most }),
    renewPeriod: !renewPeriod && voucherText('CHOOSEOPTION'),
    // The voucher of a plan renews on the day of a payment, so there is no day to choose.
    renewOn: !renewOn && !frequency && voucherText('CHOOSEOPTION'),
    renewForNumber:
      duringPeriod && !isCount(renewForNumber, mostFor) && voucherText('TOOMANY', { most: mostFor }),
    renewForPeriod: duringPeriod && !renewForPeriod && voucherText('CHOOSEOPTION'),
  }
  if (Object.values(faults).some(Boolean)) return faults
  const { nextDate, until } = getNextVoucherRenewDate(renewIn(values), today())
  return { renewForNumber: nextDate >= until && voucherText('NEVERRENEWS') }
}

/** Returns the day of the first renewal if the client gets the voucher today. Undefined if the rule is incomplete. */
export const nextRenewal = (values: VoucherValues) => {
  const { renew } = contentIn(values)
  const isComplete = renew && !Object.values(renewalFaults(values)).some(Boolean)
  return isComplete ? getNextVoucherRenewDate(renew, today()).nextDate : undefined
}

const expiryFaults = ({ expireBy, lastDay, expirationDays }: VoucherValues): Faults => ({
  expireBy: !expireBy && voucherText('CHOOSEOPTION'),
  lastDay: expireBy === 'concreteDay' && !lastDay && voucherText('CHOOSEDAY'),
  expirationDays:
    expireBy === 'daysAfter' &&
    !isCount(expirationDays) &&
    t('modals.addsessionvoucher.TOOMANY', { most: 9999 }),
})

/**
 * Returns the error texts by field. A voucher must have at least as many sessions as the client has `used`. A `locked`
 * renewal rule is not checked, because the user cannot change it.
 */
export const faultsOf = (
  values: VoucherValues,
  { used = 0, frequency, locked }: { used?: number; frequency?: string; locked?: boolean },
): Faults => ({
  sessions: !isCount(values.sessions)
    ? voucherText('NONUMBER')
    : Number(values.sessions) < used && voucherText('BELOWUSED', { used }),
  ...(values.showRenewForm && !locked && values.action === 'autorenew' && renewalFaults(values, frequency)),
  ...(values.showRenewForm && !locked && values.action === 'expire' && expiryFaults(values)),
})
