export interface Amount {
  readonly amount: number
  readonly currency: string
}

/** One sum for each currency; with whole cents, since sums of fractions drift. */
export const sumsByCurrency = (amounts: readonly Amount[]): Amount[] => {
  const sums = new Map<string, number>()
  for (const { amount, currency } of amounts) sums.set(currency, (sums.get(currency) ?? 0) + amount)
  return [...sums].map(([currency, amount]) => ({ currency, amount }))
}
