/** Takes what people type for a number: other signs go, and an accent stands for the point. */
export const typedDecimal = (typed: string) =>
  typed
    .replace(/['`´’]/g, '.')
    .replace(/[^\d.,-]/g, '')
    .replace(/(?!^)-/g, '')

/** The same with a point in place of a comma. */
export const cleanDecimal = (typed: string) => typedDecimal(typed).replaceAll(',', '.')

/** Empty is no number, but not wrong either. */
export const isDecimal = (text: string) => text === '' || /^-?(\d+\.?\d*|\.\d+)$/.test(text)
