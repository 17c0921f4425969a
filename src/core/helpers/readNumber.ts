import type { Bounds } from '@/both/bounds'

export interface Reading {
  /** What was understood, also where it cannot be taken. Without a fault and a number, nothing was typed. */
  number?: number
  fault?: 'UNREADABLE' | 'DOUBTFUL' | 'LOW' | 'HIGH' | 'PRECISE'
}

export const decimalSign = (language: string) => new Intl.NumberFormat(language).format(0.5).charAt(1)

/** Without what surrounds the number: an accent is how phones write a decimal comma, a space parts thousands. */
const bare = (text: string, point: string) =>
  text
    .trim()
    .replace(/^\p{Sc}\s*|\s*[\p{Sc}%]$/gu, '')
    .replace(/[−–]/g, '-')
    .replace(/['`´’]/g, point)
    .replace(/(\d)\s(?=\d{3}(?!\d))/g, '$1')

/** The number, if `point` parts its decimals and `comma` its thousands. */
const readWith = (text: string, point: string, comma: string) => {
  const isNumber = new RegExp(`^-?(\\d+|[1-9]\\d{0,2}(\\${comma}\\d{3})+)?(\\${point}\\d*)?$`).test(text)
  return isNumber && /\d/.test(text) ? Number(text.replaceAll(comma, '').replace(point, '.')) : undefined
}

/**
 * Reads a number as somebody of that language writes it, and as others do where it can mean nothing else: phones offer
 * one sign alone. "1.800" is 1800 for the Spanish and 1.8 for the English; where that cannot be but the other can, they
 * are asked.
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

/** "1/2" or "1 1/2" of a cup. */
export const readPart = (text: string) => {
  const [, whole = 0, above, below] = /^(?:(\d{1,5}) +)?(\d{1,5})\/([1-9]\d?)$/.exec(text.trim()) ?? []
  return above ? Math.round((Number(whole) + Number(above) / Number(below)) * 1000) / 1000 : undefined
}
