/**
 * Checks whether documents match a selector. `compileSelector` converts a selector into a function once, so that many
 * documents can be tested fast. For the form of selectors, see `types.ts`.
 */
import type { Selector } from './types'
import { compare, isEqual, isPlainObject, isSameKind } from './values'

export type Test = (value: unknown) => boolean

const hasOperators = (condition: unknown): condition is Record<string, unknown> =>
  isPlainObject(condition) && Object.keys(condition).some(key => key[0] === '$')

/** A list matches a condition if the list as a whole or one of its entries does. */
const orAnyEntry =
  (test: Test): Test =>
  value =>
    test(value) || (Array.isArray(value) && value.some(test))

const equals = (wanted: unknown): Test => {
  if (wanted === null) return value => value === null || value === undefined
  // An unknown value, such as an id that is not loaded yet, must not find the documents without this field.
  if (wanted === undefined) return () => false
  if (typeof wanted === 'object') return value => isEqual(value, wanted)
  return value => value === wanted
}

const isOneOf = (wanted: unknown): Test => {
  if (!Array.isArray(wanted)) throw new Error('$in and $nin need a list')
  const plain = new Set(wanted.filter(member => typeof member !== 'object' && member !== undefined))
  const others = wanted.filter(member => typeof member === 'object' || member === undefined).map(matchesValue)
  if (!others.length) return value => plain.has(value)
  return value => plain.has(value) || others.some(test => test(value))
}

const isInRange = (limit: unknown, fits: (difference: number) => boolean): Test => {
  const time = limit instanceof Date ? limit.getTime() : NaN
  if (Number.isNaN(time)) return value => isSameKind(value, limit) && fits(compare(value, limit))
  // Subtracting times is faster than `compare`, and calendars test the dates of thousands of documents.
  return value => value instanceof Date && fits(value.getTime() - time)
}

const matchesPattern = (pattern: unknown, options: unknown): Test => {
  const regex = new RegExp(
    pattern as string | RegExp,
    (options as string | undefined) ?? (pattern as RegExp).flags,
  )
  return value => typeof value === 'string' && value.search(regex) >= 0
}

const hasMatchingEntry = (condition: unknown): Test => {
  const test = hasOperators(condition) ? meetsAll(condition) : compileSelector(condition as Selector)
  return value => Array.isArray(value) && value.some(test)
}

const containsAll = (wanted: unknown): Test => {
  const tests = (wanted as unknown[]).map(equalsOrContains)
  return value => tests.length > 0 && tests.every(test => test(value))
}

const matchesValue = (wanted: unknown): Test =>
  wanted instanceof RegExp ? matchesPattern(wanted, undefined) : equals(wanted)

/**
 * Matches the wanted value, or a list that contains this value. For texts and numbers, lists are searched with
 * `indexOf`, which is faster than a function call for each entry.
 */
const equalsOrContains = (wanted: unknown): Test => {
  if (typeof wanted === 'object' || wanted === undefined) return orAnyEntry(matchesValue(wanted))
  return value => value === wanted || (Array.isArray(value) && value.indexOf(wanted) >= 0)
}

type Operator = (argument: unknown, options?: unknown) => Test
const OPERATORS: Record<string, Operator> = {
  $eq: equalsOrContains,
  $in: argument => orAnyEntry(isOneOf(argument)),
  $gt: argument => orAnyEntry(isInRange(argument, difference => difference > 0)),
  $gte: argument => orAnyEntry(isInRange(argument, difference => difference >= 0)),
  $lt: argument => orAnyEntry(isInRange(argument, difference => difference < 0)),
  $lte: argument => orAnyEntry(isInRange(argument, difference => difference <= 0)),
  $regex: (argument, options) => orAnyEntry(matchesPattern(argument, options)),
  $exists: () => value => value !== undefined,
  $size: argument => value => Array.isArray(value) && value.length === argument,
  $all: containsAll,
  $elemMatch: hasMatchingEntry,
}
/**
 * The negative operators. Each one matches if no value at the path meets the positive condition that is listed here.
 */
const NEGATIVE_OPERATORS: Record<string, Operator> = {
  $ne: argument => OPERATORS.$eq!(argument),
  $nin: argument => OPERATORS.$in!(argument),
  $not: argument => (hasOperators(argument) ? meetsAll(argument) : equalsOrContains(argument)),
}

const compileOperators = (condition: Record<string, unknown>) =>
  Object.entries(condition)
    .filter(([operator]) => operator !== '$options')
    .map(([operator, argument]) => {
      const make = OPERATORS[operator] ?? NEGATIVE_OPERATORS[operator]
      if (!make) throw new Error(`Unknown selector operator: ${operator}`)
      const isNegative = operator in NEGATIVE_OPERATORS || (operator === '$exists' && !argument)
      return { test: make(argument, condition.$options), isNegative }
    })

/**
 * Tests one value with all operators of a condition. Used for single entries of a list, and for the condition in
 * `$not`.
 */
const meetsAll = (condition: Record<string, unknown>): Test => {
  const operators = compileOperators(condition)
  return value => operators.every(({ test, isNegative }) => test(value) !== isNegative)
}

/** Tests the value at a dotted path. If a value on the way is a list, each of its entries is tested. */
const atPath = (path: string, test: Test): Test => {
  const dot = path.indexOf('.')
  const key = dot < 0 ? path : path.slice(0, dot)
  const rest = dot < 0 ? test : atPath(path.slice(dot + 1), test)
  const isIndex = /^\d+$/.test(key)
  const testHere: Test = holder => {
    if (typeof holder !== 'object' || holder === null) return rest(undefined)
    if (!Array.isArray(holder)) return rest((holder as Record<string, unknown>)[key])
    if (isIndex) return rest(holder[Number(key)])
    return holder.some(member => isPlainObject(member) && testHere(member))
  }
  return testHere
}

const compileField = (path: string, condition: unknown): Test => {
  if (!hasOperators(condition)) return atPath(path, equalsOrContains(condition))
  return all(
    compileOperators(condition).map(({ test, isNegative }) => {
      const found = atPath(path, test)
      return isNegative ? document => !found(document) : found
    }),
  )
}

const compileAll = (selectors: unknown) => (selectors as Selector[]).map(compileSelector)
const GROUPS: Record<string, (selectors: unknown) => Test> = {
  $and: selectors => all(compileAll(selectors)),
  $or: selectors => {
    const tests = compileAll(selectors)
    return document => tests.some(test => test(document))
  },
  $nor: selectors => {
    const tests = compileAll(selectors)
    return document => !tests.some(test => test(document))
  },
}

const all = (tests: Test[]): Test => {
  const [first, second] = tests
  if (!first) return () => true
  if (!second) return first
  if (tests.length === 2) return document => first(document) && second(document)
  return document => tests.every(test => test(document))
}

/**
 * Converts a selector into a function that tests documents. Compile a selector once, and use the function for many
 * documents.
 */
export function compileSelector(selector: Selector): Test {
  return all(
    Object.entries(selector).map(([key, condition]) => {
      if (key[0] !== '$') return compileField(key, condition)
      const group = GROUPS[key]
      if (!group) throw new Error(`Unknown selector operator: ${key}`)
      return group(condition)
    }),
  )
}
