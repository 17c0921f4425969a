import type { Bounds } from '@/both/bounds'

export interface Reading {
  /** The number that was read, even if it has a fault. If both are missing, the field is empty. */
  number?: number
  fault?: 'UNREADABLE' | 'DOUBTFUL' | 'LOW' | 'HIGH' | 'PRECISE'
}

export const decimalSign = (language: string) => new Intl.NumberFormat(language).format(0.5).charAt(1)

/**
 * Removes currency and percent signs, and spaces between thousands. Some phones write an accent as the decimal sign.
 */
const bare = (text: string, point: string) =>
  text
    .trim()
    .replace(/^\p{Sc}\s*|\s*[\p{Sc}%]$/gu, '')
    .replace(/[−–]/g, '-')
    .replace(/['`´’]/g, point)
    .replace(/(\d)\s(?=\d{3}(?!\d))/g, '$1')

/** The number, if `point` is the decimal sign and `comma` separates thousands. */
const readWith = (text: string, point: string, comma: string) => {
  const isNumber = new RegExp(`^-?(\\d+|[1-9]\\d{0,2}(\\${comma}\\d{3})+)?(\\${point}\\d*)?$`).test(text)
  return isNumber && /\d/.test(text) ? Number(text.replaceAll(comma, '').replace(point, '.')) : undefined
}

/**
 * Reads a typed number in the format of the user's language. The other format is accepted if the text can mean nothing
 * else, because some phones offer only one of the two signs.
 *
 * "1.800" is 1800 in Spanish and 1.8 in English. If the user's format gives an impossible number, or the smaller one of
 * two possible numbers, the fault is `DOUBTFUL`. `number` is then the one in the other format, and the user is asked.
 * Fields with more than 2 decimals always accept the user's decimal sign.
 */
export const readNumber = (text: string, language: string, bounds: Bounds): Reading => {
  const { min = 0, max, decimals = 0 } = bounds
  const point = decimalSign(language)
  const comma = point === ',' ? '.' : ','
  const typed = bare(text, point)
  if (!typed) return {}
  const isPossible = (number: number) =>
    number >= min && number <= max && Number(number.toFixed(decimals)) === number

  const own = readWith(typed, point, comma)
  const others = readWith(typed, comma, point)
  const number = own ?? others
  if (number === undefined) return { fault: 'UNREADABLE' }
  const areDecimals = typed.includes(point) && decimals > 2
  const mayBeOthers = others !== undefined && others !== number && isPossible(others) && !areDecimals
  if (mayBeOthers && (Math.abs(others) > Math.abs(number) || !isPossible(number)))
    return { number: others, fault: 'DOUBTFUL' }
  if (isPossible(number)) return { number }
  if (number < min) return { number, fault: 'LOW' }
  return { number, fault: number > max ? 'HIGH' : 'PRECISE' }
}

/** Reads fractions, such as "1/2" or "1 1/2" of a cup. */
export const readPart = (text: string) => {
  const [, whole = 0, above, below] = /^(?:(\d{1,5}) +)?(\d{1,5})\/([1-9]\d?)$/.exec(text.trim()) ?? []
  return above ? Math.round((Number(whole) + Number(above) / Number(below)) * 1000) / 1000 : undefined
}
