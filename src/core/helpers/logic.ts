import { computed, shallowRef } from 'vue'
import { APP_MEDIAQUERY } from './constants'

/** Conversions between kinds are the point of these: templates compare stored values with texts of the page. */
export const equals = (a: unknown, b: unknown) => {
  const isObject = (value: unknown) => typeof value === 'object' && value !== null
  // eslint-disable-next-line eqeqeq
  return isObject(a) || isObject(b) ? a === b : a == b
}
export const notEqual = (a: unknown, b: unknown) => a !== b
export const or = <A, B>(a: A, b: B) => a || b
export const and = <A, B>(a: A, b: B) => a && b
export const not = (a: unknown) => !a

type Comparable = number | string | boolean | null | undefined
export const greaterThan = (a: Comparable, b: Comparable) => a! > b!
export const greaterOrEqualsThan = (a: Comparable, b: Comparable) => a! >= b!

export const sum = (a: number, b: number) => a + b
export const subtraction = (a: number, b: number) => a - b
export const percentage = (a: number, b: number) => (a / b) * 100
export const multiply = (a: number, b: number) => (a * b).toFixed(2)
export const base5 = (number: number) => Math.ceil(number / 5) * 5

export const countArrayElements = (value: unknown) => (Array.isArray(value) ? value.length : undefined)
export const isNotEmptyString = (text?: string) => (text?.length ?? 0) > 1

const viewportWidth = shallowRef(globalThis.innerWidth ?? Infinity)
globalThis.addEventListener?.('resize', () => (viewportWidth.value = globalThis.innerWidth))

/** Follows the window: what depends on it is redrawn when a phone is turned. */
export const isMobile = computed(() => viewportWidth.value < APP_MEDIAQUERY.tablet)
export const isMobileFunction = () => globalThis.innerWidth < APP_MEDIAQUERY.tablet
