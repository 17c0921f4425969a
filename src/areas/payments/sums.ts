export interface Amount {
  readonly amount: number
  readonly currency: string
}

/** Returns one sum for each currency. Amounts must be whole cents, because sums of fractions have rounding errors. */
export const sumsByCurrency = (amounts: readonly Amount[]): Amount[] => {
  const sums = new Map<string, number>()
  for (const { amount, currency } of amounts) sums.set(currency, (sums.get(currency) ?? 0) + amount)
  return [...sums].map(([currency, amount]) => ({ currency, amount }))
}
