import { isPlainObject, type Selector } from '@/both/selector'
import { isKept } from './indexes'

export type Plain = string | number | boolean
/** A value that every document found by it holds at this path. */
export interface Key {
  readonly path: string
  readonly value: Plain
}

const isPlain = (value: unknown): value is Plain => ['string', 'number', 'boolean'].includes(typeof value)

/** The plain values at a path; a list on the way, or at its end, counts by each of its members. */
const valuesAt = (holder: unknown, path: readonly string[], from = 0): Plain[] => {
  if (Array.isArray(holder)) return holder.flatMap(member => valuesAt(member, path, from))
  if (from === path.length) return isPlain(holder) ? [holder] : []
  return isPlainObject(holder) ? valuesAt(holder[path[from]!], path, from + 1) : []
}

const NONE: ReadonlySet<never> = new Set()

/** What belongs to the values that documents hold at one path. */
export class Index<T> {
  private readonly steps: readonly string[]
  private readonly sets = new Map<Plain, Set<T>>()

  constructor(private readonly path: string) {
    this.steps = path.split('.')
  }

  valuesIn = (document: unknown) => valuesAt(document, this.steps).filter(value => isKept(this.path, value))
  at = (value: Plain): ReadonlySet<T> => this.sets.get(value) ?? NONE

  add(value: Plain, member: T) {
    this.sets.set(value, (this.sets.get(value) ?? new Set()).add(member))
  }

  delete(value: Plain, member: T) {
    const members = this.sets.get(value)
    if (members?.delete(member) && !members.size) this.sets.delete(value)
  }

  clear = () => this.sets.clear()
}

/** The values that a condition asks for, when it can be met by nothing else. */
const wantedBy = (condition: unknown): Plain[] | undefined => {
  if (isPlain(condition)) return [condition]
  if (condition === undefined) return []
  if (!isPlainObject(condition)) return undefined
  const { $eq, $in } = condition
  if (isPlain($eq)) return [$eq]
  return Array.isArray($in) && $in.every(isPlain) ? [...new Set($in)] : undefined
}

const DAY = 24 * 3_600_000
const dayOf = (date: Date) => Math.floor(date.getTime() / DAY)

/** The day of the date at a path, as a number. */
export const dayAt = (document: unknown, path: string) => {
  const date = path
    .split('.')
    .reduce((holder, key) => (isPlainObject(holder) ? holder[key] : undefined), document)
  return date instanceof Date && !Number.isNaN(date.getTime()) ? dayOf(date) : undefined
}

/** The first and the last day that a condition on a date leaves. */
export const daysWithin = (condition: unknown): readonly [number, number] => {
  const { $gte, $gt = $gte, $lte, $lt = $lte } = isPlainObject(condition) ? condition : {}
  return [$gt instanceof Date ? dayOf($gt) : -Infinity, $lt instanceof Date ? dayOf($lt) : Infinity]
}

/**
 * Keys of which every document that the selector matches holds at least one: of several such sets the one with
 * the fewest documents, and none when the whole collection has to be searched.
 */
export function keysOf(
  selector: Selector,
  isIndexed: (path: string) => boolean,
  countOf: (keys: readonly Key[]) => number,
): readonly Key[] | undefined {
  const keysOfEach = (selectors: unknown) =>
    (selectors as Selector[]).map(each => keysOf(each, isIndexed, countOf))
  const fewest = (sets: (readonly Key[] | undefined)[]) =>
    sets.reduce((best, keys) => (!best || (keys && countOf(keys) < countOf(best)) ? keys : best), undefined)
  const keysOfField = ([path, condition]: [string, unknown]) => {
    if (path === '$and') return fewest(keysOfEach(condition))
    if (path === '$or') {
      const sets = keysOfEach(condition)
      return sets.includes(undefined) ? undefined : sets.flatMap(keys => keys!)
    }
    const values = isIndexed(path) ? wantedBy(condition) : undefined
    return values?.every(value => isKept(path, value)) ? values.map(value => ({ path, value })) : undefined
  }
  return fewest(Object.entries(selector).map(keysOfField))
}
