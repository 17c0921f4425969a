const formatters = new Map<string, Intl.NumberFormat>()
const formatterFor = (language: string) => {
  const formatter =
    formatters.get(language) ?? new Intl.NumberFormat(language, { style: 'currency', currency: 'EUR' })
  formatters.set(language, formatter)
  return formatter
}

/** Formats an amount of money for a language, such as "1249,90 €" or "€1,249.90". `sign` is the currency sign. */
export const writeAmount = (amount: number, sign: string, language: string) =>
  formatterFor(language)
    .formatToParts(amount)
    .map(({ type, value }) => (type === 'currency' ? sign : value))
    .join('')
    .trim()
