import type { ReceiptState, ReceiptsWanted } from '@/both/contract/payments'
import { dayAfter, dayToStore } from '@/core/helpers/days'
import { limitsOf, type MoneyFilter } from './filters'
import type { Period } from './periods'

export type ReceiptsFilter = MoneyFilter<ReceiptState>
export const AMOUNT_RANGE = [1, 5000] as const

export const receiptFilterArgs = ({ from, to, amounts, choices }: ReceiptsFilter): ReceiptsWanted => ({
  ...limitsOf(amounts, AMOUNT_RANGE),
  from: from && dayToStore(from),
  before: to && dayToStore(dayAfter(to)),
  states: [...choices],
})

export const receiptPeriod = ({ from, to }: Period) => ({
  from: from && dayToStore(from),
  before: dayToStore(dayAfter(to)),
})
