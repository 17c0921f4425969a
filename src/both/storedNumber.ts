/** A stored number, which older documents hold as text, with a comma or a point; nothing for what is none. */
export const storedNumber = (value: unknown) => {
  const text = typeof value === 'string' ? value.trim().replace(',', '.') : value
  const number = text === '' || text === null ? Number.NaN : Number(text)
  return Number.isFinite(number) ? number : undefined
}
