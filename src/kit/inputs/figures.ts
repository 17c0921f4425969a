import { formatNumber } from '@/core/helpers/numbers'

/** What of a typed text is a number that somebody can have done: a comma is its decimal point. */
export const typedNumber = (text: string, mayBeNegative = false) => {
  const pattern = mayBeNegative ? /^-?\d{0,5}(\.\d{0,3})?/ : /^\d{0,5}(\.\d{0,3})?/
  return pattern.exec(text.trim().replace(',', '.'))?.[0] ?? ''
}

/** The same as it was typed: "40,5" stays "40,5". */
export const typedFigure = (text: string, mayBeNegative = false) =>
  typedNumber(text, mayBeNegative).replace('.', text.includes(',') ? ',' : '.')

/** "1/2" or "1 1/2" of a cup, also while only its beginning stands there. */
export const typedParts = (text: string) => {
  const start = text.trimStart()
  if (!/^\d+[ /][\d /]*$/.test(start)) return undefined
  const [typed, whole, above, below] = /^(?:(\d{1,5}) )?(?:(\d{1,5})(?:\/(\d{0,2}))?)?/.exec(start)!
  const part = Number(below) ? Number(above) / Number(below) : whole ? 0 : Number(above)
  return { typed, number: String(Math.round((Number(whole ?? 0) + part) * 1000) / 1000) }
}

/** A stored number with the reader's decimal sign. */
export const shownFigure = (stored = '') => stored.replace('.', formatNumber('0.5').charAt(1))
