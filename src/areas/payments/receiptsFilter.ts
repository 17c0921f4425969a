import type { ReceiptState } from '@/both/contract/payments'
import type { Selector } from '@/both/selector/types'
import { dayAfter, startOfDay } from '@/core/helpers/days'
import { limitsOf, type MoneyFilter } from './filters'

export type ReceiptsFilter = MoneyFilter<ReceiptState>
export const AMOUNTS = [1, 5000] as const

export const selectorOf = ({ from, to, amounts, choices }: ReceiptsFilter): Selector => {
  const { lowest, highest } = limitsOf(amounts, AMOUNTS)
  const total = {
    ...(lowest !== undefined && { $gte: lowest }),
    ...(highest !== undefined && { $lte: highest }),
  }
  const date = { ...(from && { $gte: startOfDay(from) }), ...(to && { $lt: startOfDay(dayAfter(to)) }) }
  return {
    ...(Object.keys(total).length && { total }),
    ...(Object.keys(date).length && { date }),
    ...(choices.length && { state: { $in: choices } }),
  }
}
