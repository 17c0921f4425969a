import type { Movement } from '@/both/contract/payments'
import { dayToStore } from '@/core/helpers/days'
import { t } from '@/i18n'
import { stripeTransactionDesc } from './cardWords'
import { limitsOf, type MoneyFilter } from './filters'

declare module '@/kit/dialogs' {
  interface Dialogs {
    payMovementsFilterModal: true
  }
}

export type MovementsFilter = MoneyFilter<'payout' | 'charge'>
export const AMOUNT_RANGE = [-5000, 5000] as const

const inCents = (amount?: number) => (amount === undefined ? undefined : Math.round(amount * 100))

export const movementFilterArgs = ({ from, to, amounts, choices }: MovementsFilter) => {
  const { lowest, highest } = limitsOf(amounts, AMOUNT_RANGE)
  return {
    startDate: from ? dayToStore(from) : null,
    endDate: to ? dayToStore(to) : null,
    type: choices.length === 1 ? choices[0]! : null,
    lowest: inCents(lowest),
    highest: inCents(highest),
  }
}

/** Returns the description to show. For refunds, `description` contains only the number of the refunded invoice. */
export const descriptionOf = ({ type, description }: Movement) =>
  type === 'refund'
    ? t('payments.general.REFUNDOF', { number: description })
    : (stripeTransactionDesc(description) ?? '')
