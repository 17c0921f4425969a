/** Takes what people type for a number: other signs go, and a comma or an accent stands for the point. */
export const cleanDecimal = (typed: string) =>
  typed
    .replace(/[,'`´’]/g, '.')
    .replace(/[^\d.-]/g, '')
    .replace(/(?!^)-/g, '')

/** Empty is no number, but not wrong either. */
export const isDecimal = (text: string) => text === '' || /^-?(\d+\.?\d*|\.\d+)$/.test(text)
