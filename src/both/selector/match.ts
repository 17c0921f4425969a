import type { Selector } from './types'
import { compare, isEqual, isPlainObject, isSameKind } from './values'

export type Test = (value: unknown) => boolean

const hasOperators = (condition: unknown): condition is Record<string, unknown> =>
  isPlainObject(condition) && Object.keys(condition).some(key => key[0] === '$')

/** A list meets a condition when it does so as a whole or with one of its members. */
const orMember =
  (test: Test): Test =>
  value =>
    test(value) || (Array.isArray(value) && value.some(test))

const equals = (wanted: unknown): Test => {
  if (wanted === null) return value => value === null || value === undefined
  // Somebody's id that is not known must not find the documents without one.
  if (wanted === undefined) return () => false
  if (typeof wanted === 'object') return value => isEqual(value, wanted)
  return value => value === wanted
}

const isOneOf = (wanted: unknown): Test => {
  if (!Array.isArray(wanted)) throw new Error('$in and $nin take a list')
  const plain = new Set(wanted.filter(member => typeof member !== 'object' && member !== undefined))
  const others = wanted.filter(member => typeof member === 'object' || member === undefined).map(matchesValue)
  if (!others.length) return value => plain.has(value)
  return value => plain.has(value) || others.some(test => test(value))
}

const isInRange = (limit: unknown, fits: (difference: number) => boolean): Test => {
  const time = limit instanceof Date ? limit.getTime() : NaN
  if (Number.isNaN(time)) return value => isSameKind(value, limit) && fits(compare(value, limit))
  // Calendars ask this of each of their thousands of documents.
  return value => value instanceof Date && fits(value.getTime() - time)
}

const hasText = (pattern: unknown, options: unknown): Test => {
  const regex = new RegExp(
    pattern as string | RegExp,
    (options as string | undefined) ?? (pattern as RegExp).flags,
  )
  return value => typeof value === 'string' && value.search(regex) >= 0
}

const hasMember = (condition: unknown): Test => {
  const test = hasOperators(condition) ? meets(condition) : compileSelector(condition as Selector)
  return value => Array.isArray(value) && value.some(test)
}

const holdsAll = (wanted: unknown): Test => {
  const tests = (wanted as unknown[]).map(isOrHolds)
  return value => tests.length > 0 && tests.every(test => test(value))
}

const matchesValue = (wanted: unknown): Test =>
  wanted instanceof RegExp ? hasText(wanted, undefined) : equals(wanted)

/** A list of hundreds is searched for a plain value without a call for each member. */
const isOrHolds = (wanted: unknown): Test => {
  if (typeof wanted === 'object' || wanted === undefined) return orMember(matchesValue(wanted))
  return value => value === wanted || (Array.isArray(value) && value.indexOf(wanted) >= 0)
}

type Operator = (argument: unknown, options?: unknown) => Test
const OPERATORS: Record<string, Operator> = {
  $eq: isOrHolds,
  $in: argument => orMember(isOneOf(argument)),
  $gt: argument => orMember(isInRange(argument, difference => difference > 0)),
  $gte: argument => orMember(isInRange(argument, difference => difference >= 0)),
  $lt: argument => orMember(isInRange(argument, difference => difference < 0)),
  $lte: argument => orMember(isInRange(argument, difference => difference <= 0)),
  $regex: (argument, options) => orMember(hasText(argument, options)),
  $exists: () => value => value !== undefined,
  $size: argument => value => Array.isArray(value) && value.length === argument,
  $all: holdsAll,
  $elemMatch: hasMember,
}
/** These hold when the condition behind them is met nowhere at the path. */
const OPPOSITES: Record<string, Operator> = {
  $ne: argument => OPERATORS.$eq!(argument),
  $nin: argument => OPERATORS.$in!(argument),
  $not: argument => (hasOperators(argument) ? meets(argument) : isOrHolds(argument)),
}

const compileOperators = (condition: Record<string, unknown>) =>
  Object.entries(condition)
    .filter(([operator]) => operator !== '$options')
    .map(([operator, argument]) => {
      const make = OPERATORS[operator] ?? OPPOSITES[operator]
      if (!make) throw new Error(`Selectors know no operator ${operator}`)
      const isOpposite = operator in OPPOSITES || (operator === '$exists' && !argument)
      return { test: make(argument, condition.$options), isOpposite }
    })

/** All conditions on one value: a member of a list, or what `$not` turns round. */
const meets = (condition: Record<string, unknown>): Test => {
  const operators = compileOperators(condition)
  return value => operators.every(({ test, isOpposite }) => test(value) !== isOpposite)
}

/** Tests what stands at a dotted path; a list on the way is tested by each of its records. */
const at = (path: string, test: Test): Test => {
  const dot = path.indexOf('.')
  const key = dot < 0 ? path : path.slice(0, dot)
  const rest = dot < 0 ? test : at(path.slice(dot + 1), test)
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
  if (!hasOperators(condition)) return at(path, isOrHolds(condition))
  return all(
    compileOperators(condition).map(({ test, isOpposite }) => {
      const found = at(path, test)
      return isOpposite ? document => !found(document) : found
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

/** Turns a selector into a test of documents. Compile once, test often. */
export function compileSelector(selector: Selector): Test {
  return all(
    Object.entries(selector).map(([key, condition]) => {
      if (key[0] !== '$') return compileField(key, condition)
      const group = GROUPS[key]
      if (!group) throw new Error(`Selectors know no operator ${key}`)
      return group(condition)
    }),
  )
}
