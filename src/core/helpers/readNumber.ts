/** Reads the numbers that users type, with a decimal comma or a decimal point. */
import type { Bounds } from '@/both/bounds'

export interface Reading {
  /** The number that was read, even if it has a fault. If `number` and `fault` are missing, the field is empty. */
  number?: number
  fault?: 'UNREADABLE' | 'DOUBTFUL' | 'LOW' | 'HIGH' | 'PRECISE'
}

export const decimalSign = (language: string) => new Intl.NumberFormat(language).format(0.5).charAt(1)

/**
 * Removes currency and percent signs, and spaces between thousands. Replaces accents by the decimal sign, because some
 * phones write an accent instead of the decimal sign.
 */
const cleanText = (text: string, point: string) =>
  text
    .trim()
    .replace(/^\p{Sc}\s*|\s*[\p{Sc}%]$/gu, '')
    .replace(/[−–]/g, '-')
    .replace(/['`´’]/g, point)
    .replace(/(\d)\s(?=\d{3}(?!\d))/g, '$1')

/** Reads a number in which `point` is the decimal sign and `comma` separates thousands. */
const readWith = (text: string, point: string, comma: string) => {
  const isNumber = new RegExp(`^-?(\\d+|[1-9]\\d{0,2}(\\${comma}\\d{3})+)?(\\${point}\\d*)?$`).test(text)
  return isNumber && /\d/.test(text) ? Number(text.replaceAll(comma, '').replace(point, '.')) : undefined
}

/**
 * Reads a typed number in the format of the user's language. If the text is not a number in this format, reads it with
 * comma and point exchanged, because the number keyboards of some phones have only one of the two.
 *
 * Some texts are numbers in both formats: "1.800" is 1800 in Spanish and 1.8 in English. If the field allows both
 * numbers, returns the larger number. If this is not the number in the user's language, the fault is `DOUBTFUL`, and
 * the field asks "Do you mean 1800?". Fields with more than 2 decimals do not ask if the text contains the decimal sign
 * of the user's language.
 */
export const readNumber = (text: string, language: string, bounds: Bounds): Reading => {
  const { min = 0, max, decimals = 0 } = bounds
  const point = decimalSign(language)
  const comma = point === ',' ? '.' : ','
  const typed = cleanText(text, point)
  if (!typed) return {}
  const isPossible = (number: number) =>
    number >= min && number <= max && Number(number.toFixed(decimals)) === number

  const own = readWith(typed, point, comma)
  const otherNumber = readWith(typed, comma, point)
  const number = own ?? otherNumber
  if (number === undefined) return { fault: 'UNREADABLE' }
  const hasOwnDecimalSign = typed.includes(point) && decimals > 2
  const mayBeOtherNumber =
    otherNumber !== undefined && otherNumber !== number && isPossible(otherNumber) && !hasOwnDecimalSign
  if (mayBeOtherNumber && (Math.abs(otherNumber) > Math.abs(number) || !isPossible(number)))
    return { number: otherNumber, fault: 'DOUBTFUL' }
  if (isPossible(number)) return { number }
  if (number < min) return { number, fault: 'LOW' }
  return { number, fault: number > max ? 'HIGH' : 'PRECISE' }
}

/** Reads a fraction, such as "1/2" or "1 1/2". Returns undefined for all other texts. */
export const readFraction = (text: string) => {
  const [, whole = 0, above, below] = /^(?:(\d{1,5}) +)?(\d{1,5})\/([1-9]\d?)$/.exec(text.trim()) ?? []
  return above ? Math.round((Number(whole) + Number(above) / Number(below)) * 1000) / 1000 : undefined
}
