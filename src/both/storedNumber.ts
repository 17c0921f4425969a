/**
 * Reads a stored number. Returns undefined if the value is no number. Older documents contain numbers as text, with a
 * comma or a point.
 */
export const storedNumber = (value: unknown) => {
  const text = typeof value === 'string' ? value.trim().replace(',', '.') : value
  const number = text === '' || text === null ? Number.NaN : Number(text)
  return Number.isFinite(number) ? number : undefined
}
