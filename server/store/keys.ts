/**
 * Finds documents by the values of their fields, without searching the whole collection. `indexes.ts` lists the indexed
 * fields. An `Index` maps the values of a field to documents, and `keysOf` returns the values to look up for a query.
 * Used by `rows.ts` and `liveQueries.ts`.
 */
import { isPlainObject, type Selector } from '@/both/selector'
import { isIndexedValue } from './indexes'

export type IndexValue = string | number | boolean
export interface IndexKey {
  readonly path: string
  readonly value: IndexValue
}

const isIndexValue = (value: unknown): value is IndexValue =>
  ['string', 'number', 'boolean'].includes(typeof value)

/** Returns the plain values at a path. If there is a list on the way or at the end, each of its entries is searched. */
const valuesAt = (holder: unknown, path: readonly string[], from = 0): IndexValue[] => {
  if (Array.isArray(holder)) return holder.flatMap(member => valuesAt(member, path, from))
  if (from === path.length) return isIndexValue(holder) ? [holder] : []
  return isPlainObject(holder) ? valuesAt(holder[path[from]!], path, from + 1) : []
}

const NONE: ReadonlySet<never> = new Set()

/**
 * The index of one path. Maps each value at this path to documents (in `Rows`), or to the queries that look for this
 * value (in `LiveQueries`).
 */
export class Index<T> {
  private readonly steps: readonly string[]
  private readonly sets = new Map<IndexValue, Set<T>>()

  constructor(private readonly path: string) {
    this.steps = path.split('.')
  }

  valuesIn = (document: unknown) =>
    valuesAt(document, this.steps).filter(value => isIndexedValue(this.path, value))
  at = (value: IndexValue): ReadonlySet<T> => this.sets.get(value) ?? NONE

  add(value: IndexValue, member: T) {
    this.sets.set(value, (this.sets.get(value) ?? new Set()).add(member))
  }

  delete(value: IndexValue, member: T) {
    const members = this.sets.get(value)
    if (members?.delete(member) && !members.size) this.sets.delete(value)
  }

  clear = () => this.sets.clear()
}

/** Returns the values that a condition allows, or undefined if the condition is not limited to certain values. */
const valuesAllowedBy = (condition: unknown): IndexValue[] | undefined => {
  if (isIndexValue(condition)) return [condition]
  if (condition === undefined) return []
  if (!isPlainObject(condition)) return undefined
  const { $eq, $in } = condition
  if (isIndexValue($eq)) return [$eq]
  return Array.isArray($in) && $in.every(isIndexValue) ? [...new Set($in)] : undefined
}

const DAY = 24 * 3_600_000
const dayOf = (date: Date) => Math.floor(date.getTime() / DAY)

/**
 * Returns the day (UTC) of the date at a path, as a number of days since 1970, or undefined if there is no valid date.
 */
export const dayAt = (document: unknown, path: string) => {
  const date = path
    .split('.')
    .reduce((holder, key) => (isPlainObject(holder) ? holder[key] : undefined), document)
  return date instanceof Date && !Number.isNaN(date.getTime()) ? dayOf(date) : undefined
}

/**
 * Returns the first and the last day that a condition on a date allows, as numbers of days since 1970 (UTC). A missing
 * limit is returned as infinite.
 */
export const daysWithin = (condition: unknown): readonly [number, number] => {
  const { $gte, $gt = $gte, $lte, $lt = $lte } = isPlainObject(condition) ? condition : {}
  return [$gt instanceof Date ? dayOf($gt) : -Infinity, $lt instanceof Date ? dayOf($lt) : Infinity]
}

/**
 * Returns the index values to look up for a selector: every matching document has at least one of them. Returns
 * undefined if the whole collection must be searched. If there is a choice, returns the values with the fewest
 * documents.
 */
export function keysOf(
  selector: Selector,
  isIndexed: (path: string) => boolean,
  countOf: (keys: readonly IndexKey[]) => number,
): readonly IndexKey[] | undefined {
  const keysOfEach = (selectors: unknown) =>
    (selectors as Selector[]).map(each => keysOf(each, isIndexed, countOf))
  const fewest = (sets: (readonly IndexKey[] | undefined)[]) =>
    sets.reduce((best, keys) => (!best || (keys && countOf(keys) < countOf(best)) ? keys : best), undefined)
  const keysOfField = ([path, condition]: [string, unknown]) => {
    if (path === '$and') return fewest(keysOfEach(condition))
    if (path === '$or') {
      const sets = keysOfEach(condition)
      return sets.includes(undefined) ? undefined : sets.flatMap(keys => keys!)
    }
    const values = isIndexed(path) ? valuesAllowedBy(condition) : undefined
    return values?.every(value => isIndexedValue(path, value))
      ? values.map(value => ({ path, value }))
      : undefined
  }
  return fewest(Object.entries(selector).map(keysOfField))
}
