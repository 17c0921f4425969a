import { storedNumber } from './storedNumber'

/** What a number of some thing can be. */
export interface Bounds {
  /** 0 unless said otherwise. */
  min?: number
  max: number
  /** How many digits may stand behind the decimal sign; none unless said otherwise. */
  decimals?: number
}

/** Also true for what is no number: some of it is stored since long ago, and is sent again with its document. */
export const isWithin =
  ({ min = 0, max }: Bounds) =>
  (value: unknown) => {
    const number = storedNumber(value)
    return number === undefined || (number >= min && number <= max)
  }

/** What is planned, measured or noted has such a day: so much later or earlier, it is one still. */
export const FIRST_DAY = '1900-01-01'
export const LAST_DAY = '2999-12-31'
export const FIRST_MOMENT = new Date(FIRST_DAY)
export const LAST_MOMENT = new Date(`${LAST_DAY}T23:59:59.999Z`)

/** Where somebody types them, and where the server takes them. */
export const PRICE = { min: 0.01, max: 999_999.99, decimals: 2 } satisfies Bounds
export const PERCENTAGE = { max: 100, decimals: 2 } satisfies Bounds
/** Of a collaborator, for each payment of a client, and how much is planned for it. */
export const PAY = { max: 999_999.99, decimals: 2 } satisfies Bounds
export const WORKLOAD = { max: 1000, decimals: 2 } satisfies Bounds

/** In kg and cm. */
export const BODY_WEIGHT_BOUNDS = { min: 1, max: 700, decimals: 2 } satisfies Bounds
export const HEIGHT = { min: 30, max: 300, decimals: 2 } satisfies Bounds
export const GIRTH = { max: 500, decimals: 2 } satisfies Bounds
/** Measures of one's own may well be below zero, such as how far somebody reaches beyond the toes. */
export const MEASURE = { min: -1_000_000, max: 1_000_000, decimals: 2 } satisfies Bounds

/** Of a food, for 100 g. */
export const ENERGY = { max: 10_000, decimals: 2 } satisfies Bounds
export const NUTRIENT = { max: 100, decimals: 2 } satisfies Bounds
/** Of a food in grams or measures. */
export const AMOUNT = { max: 100_000, decimals: 2 } satisfies Bounds

/** What a day's meals aim at, in kcal or grams. */
export const AIM = { max: 50_000, decimals: 2 } satisfies Bounds

/** Lifted, in kg: a machine that helps takes weight away. */
export const LOAD = { min: -1000, max: 5000, decimals: 2 } satisfies Bounds
export const REPETITIONS = { max: 99_999, decimals: 1 } satisfies Bounds
export const KILOMETRES = { max: 1000, decimals: 3 } satisfies Bounds
export const BURNT_ENERGY = { max: 50_000, decimals: 1 } satisfies Bounds
/** Of hours, minutes or seconds: some write everything in one of them. */
export const DURATION = { max: 99_999 } satisfies Bounds
