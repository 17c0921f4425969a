/** A stored number, which older documents hold as text; nothing for what is none. */
export const amountOf = (value: unknown) => {
  const text = typeof value === 'string' ? value.trim().replace(',', '.') : value
  const amount = text === '' || text === null ? Number.NaN : Number(text)
  return Number.isFinite(amount) ? amount : undefined
}
