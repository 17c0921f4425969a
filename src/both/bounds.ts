import { storedNumber } from './storedNumber'

/** The limits of a number. Inputs and the server check them. */
export interface Bounds {
  /** Default: 0. */
  min?: number
  max: number
  /** The number of decimal places. Default: 0. */
  decimals?: number
}

/**
 * Returns a function that checks whether a number is within the bounds. Accepts all values that are no numbers, because
 * old documents contain such values, and users must be able to save these documents.
 */
export const isWithin =
  ({ min = 0, max }: Bounds) =>
  (value: unknown) => {
    const number = storedNumber(value)
    return number === undefined || (number >= min && number <= max)
  }

/** The first and the last valid day, for everything that is planned or measured. */
export const FIRST_DAY = '1900-01-01'
export const LAST_DAY = '2999-12-31'
export const FIRST_MOMENT = new Date(FIRST_DAY)
export const LAST_MOMENT = new Date(`${LAST_DAY}T23:59:59.999Z`)

export const PRICE = { min: 0.01, max: 999_999.99, decimals: 2 } satisfies Bounds
export const PERCENTAGE = { max: 100, decimals: 2 } satisfies Bounds
/** The amount that a collaborator earns for each payment of a client. */
export const PAY = { max: 999_999.99, decimals: 2 } satisfies Bounds
/** The number of tasks or nutrition plans that a collaborator has to plan for each payment of a client. */
export const WORKLOAD = { max: 1000, decimals: 2 } satisfies Bounds

/** In kg. Higher numbers lack a comma, such as "669" for "66,9". */
export const BODY_WEIGHT_BOUNDS = { min: 1, max: 400, decimals: 2 } satisfies Bounds
/** In cm. */
export const HEIGHT = { min: 30, max: 300, decimals: 2 } satisfies Bounds
/** The girth of a part of the body, in cm. */
export const GIRTH = { max: 500, decimals: 2 } satisfies Bounds
/** For measurements that trainers define. They can be negative, such as the distance between fingers and toes. */
export const MEASURE = { min: -1_000_000, max: 1_000_000, decimals: 2 } satisfies Bounds

/** In kcal for 100 g of a food. */
export const ENERGY = { max: 10_000, decimals: 2 } satisfies Bounds
/** In grams for 100 g of a food. */
export const NUTRIENT = { max: 100, decimals: 2 } satisfies Bounds
/** The amount of a food, in grams or in measures such as spoons. */
export const AMOUNT = { max: 100_000, decimals: 2 } satisfies Bounds

/** The daily target of a nutrition plan, in kcal or grams. */
export const DAILY_TARGET = { max: 50_000, decimals: 2 } satisfies Bounds

/** The weight of an exercise, in kg. Negative for machines that support the person. */
export const LOAD = { min: -1000, max: 5000, decimals: 2 } satisfies Bounds
export const REPETITIONS = { max: 99_999, decimals: 1 } satisfies Bounds
export const KILOMETRES = { max: 1000, decimals: 3 } satisfies Bounds
/** In kcal. */
export const BURNT_ENERGY = { max: 50_000, decimals: 1 } satisfies Bounds
/** For hours, minutes and seconds, which are separate fields. Some users type the whole duration into one field. */
export const DURATION = { max: 99_999 } satisfies Bounds
