const writers = new Map<string, Intl.NumberFormat>()
const writerIn = (language: string) => {
  const writer =
    writers.get(language) ?? new Intl.NumberFormat(language, { style: 'currency', currency: 'EUR' })
  writers.set(language, writer)
  return writer
}

/** Formats an amount of money for a language, such as "1249,90 €" or "€1,249.90". `sign` is the currency sign. */
export const writeAmount = (amount: number, sign: string, language: string) =>
  writerIn(language)
    .formatToParts(amount)
    .map(({ type, value }) => (type === 'currency' ? sign : value))
    .join('')
    .trim()
