import type { ReceiptState } from '@/both/contract/payments'
import type { Selector } from '@/both/selector/types'
import { dayAfter, type Day } from '@/core/helpers/days'

export const AMOUNTS = [1, 5000] as const

export interface ReceiptsFilter {
  from?: Day
  to?: Day
  amounts: readonly [lowest: number, highest: number]
  /** None stands for every state. */
  states: readonly ReceiptState[]
}
export const NO_FILTER: ReceiptsFilter = { amounts: AMOUNTS, states: [] }

const startOf = (day: Day) => new Date(`${day}T00:00`)

export const selectorOf = ({ from, to, amounts, states }: ReceiptsFilter): Selector => ({
  total: { $gte: amounts[0], $lte: amounts[1] },
  ...((from || to) && {
    date: { ...(from && { $gte: startOf(from) }), ...(to && { $lt: startOf(dayAfter(to)) }) },
  }),
  ...(states.length && { state: { $in: states } }),
})
