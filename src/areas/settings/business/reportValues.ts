import type { Plan } from '@/both/contract/products'
import type { Professional, ReportValues } from '@/both/contract/core'

export type Report = Record<string, ReportValues>

/** What counts for a plan until something else is saved. */
export const reportOf = ({ configurations }: Professional, plans: readonly Plan[]): Report =>
  Object.fromEntries(
    plans.map(({ _id, price, firstMonthExtra }) => {
      const saved = configurations?.collReport?.[_id]
      const values: ReportValues = {
        colabPrice: saved ? (saved.colabPrice ?? '') : String(price),
        numTask: saved ? (saved.numTask ?? '') : '1',
        numNutriPlan: saved ? (saved.numNutriPlan ?? '') : '0',
      }
      return [
        _id,
        firstMonthExtra
          ? { ...values, colabFirstPrice: saved?.colabFirstPrice || String(firstMonthExtra) }
          : values,
      ]
    }),
  )
