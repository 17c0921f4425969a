import type { ReceiptState, ReceiptsWanted } from '@/both/contract/payments'
import { dayAfter, startOfDay } from '@/core/helpers/days'
import { limitsOf, type MoneyFilter } from './filters'
import type { Period } from './periods'

export type ReceiptsFilter = MoneyFilter<ReceiptState>
export const AMOUNTS = [1, 5000] as const

/** Whole days where the reader is. */
export const wantedOf = ({ from, to, amounts, choices }: ReceiptsFilter): ReceiptsWanted => ({
  ...limitsOf(amounts, AMOUNTS),
  from: from && startOfDay(from),
  before: to && startOfDay(dayAfter(to)),
  states: [...choices],
})

export const receiptPeriod = ({ from, to }: Period) => ({
  from: from && startOfDay(from),
  before: startOfDay(dayAfter(to)),
})
