/**
 * Live queries for documents in memory. The page uses them for its collections, the server for subscriptions. A query
 * keeps its result, and updates it with each change of a document instead of searching again.
 */
import { freeze } from './frozen'
import {
  compileFields,
  compileSelector,
  compileSort,
  isEqual,
  sortBy,
  type FindOptions,
  type Selector,
} from './selector'

export type Stored = { readonly _id: string }

/** The documents that a query searches. */
export interface Source {
  readonly size: number
  /**
   * Returns all documents that match the selector, and possibly others. The documents may lack fields that neither the
   * selector nor the options name.
   */
  candidates(selector: Selector, options: FindOptions): Stored[]
  /**
   * Returns the number of a document in the order in which the documents arrived. A changed document keeps its number.
   * Queries without a sort order sort by this number.
   */
  arrivalOf(document: Stored): number
}

export interface Change {
  readonly before?: Stored
  readonly after?: Stored
}

const NONE: readonly Stored[] = Object.freeze([])

/** If more than this share of the documents has changed, a new search is faster than applying each change. */
const MANY = 0.05

/**
 * Returns functions that reduce documents to the requested fields. Reduced documents are cached, because documents are
 * immutable. If a change does not affect the requested fields, the reduced document stays the same object.
 */
const createFieldPicker = (fields: NonNullable<FindOptions['fields']>) => {
  const cut = compileFields(fields)
  const known = new WeakMap<Stored, Stored>()
  const pickFields = (document: Stored) => {
    const made = known.get(document) ?? freeze(cut(document))
    known.set(document, made)
    return made
  }
  /**
   * Returns whether the requested fields are equal before and after a change of a document. If they are equal,
   * `pickFields` returns the same object for both versions.
   */
  const keep = (before: Stored, after: Stored) => {
    const isSame = isEqual(pickFields(before), pickFields(after))
    if (isSame) known.set(after, pickFields(before))
    return isSame
  }
  return { pickFields, keep }
}

const fieldPickers = new Map<string, ReturnType<typeof createFieldPicker>>()
export const fieldPickerFor = (fields: NonNullable<FindOptions['fields']>) => {
  const key = JSON.stringify(fields)
  const fieldPicker = fieldPickers.get(key) ?? createFieldPicker(fields)
  fieldPickers.set(key, fieldPicker)
  return fieldPicker
}

/** A selector with options, and the documents that match it. */
export class Query {
  private readonly test: (document: unknown) => boolean
  private readonly compare: (one: Stored, other: Stored) => number
  private readonly fieldPicker?: ReturnType<typeof createFieldPicker>
  /** All matching documents, sorted. Undefined until the first call of `answer` or `count`. */
  private matching?: Stored[]

  constructor(
    private readonly source: Source,
    private readonly selector: Selector,
    private readonly options: FindOptions,
  ) {
    this.test = compileSelector(selector)
    this.compare = options.sort
      ? compileSort(options.sort)
      : (one, other) => source.arrivalOf(one) - source.arrivalOf(other)
    if (options.fields) this.fieldPicker = fieldPickerFor(options.fields)
  }

  /**
   * Returns the result of the query. `before` is the previous result. If the documents are still the same, returns
   * `before` itself, to avoid needless updates.
   */
  answer(before = NONE): readonly Stored[] {
    const { skip = 0, limit } = this.options
    const inView = this.findMatching().slice(skip, limit ? skip + limit : undefined)
    const documents = this.fieldPicker ? inView.map(this.fieldPicker.pickFields) : inView
    const isSame =
      documents.length === before.length && documents.every((document, at) => document === before[at])
    return isSame ? before : Object.freeze(documents)
  }

  count() {
    return this.findMatching().length
  }

  /** Updates the result after documents have changed. Returns whether the result may be different now. */
  applyChanges(changes: readonly Change[]) {
    if (!this.matching) return false
    if (changes.length > 1 + this.source.size * MANY) {
      this.matching = undefined
      return true
    }
    return changes.filter(change => this.applyChange(change)).length > 0
  }

  private findMatching() {
    if (this.matching) return this.matching
    const found = this.source.candidates(this.selector, this.options).filter(this.test)
    const { sort } = this.options
    return (this.matching = sort ? sortBy(found, sort) : found.sort(this.compare))
  }

  /** Updates the result after one document has changed. Returns whether the result is different now. */
  private applyChange({ before, after }: Change) {
    const from = before && this.test(before) ? this.positionOf(before) : undefined
    if (from !== undefined) this.matching!.splice(from, 1)
    const to = after && this.test(after) ? this.positionOf(after) : undefined
    if (to !== undefined) this.matching!.splice(to, 0, after!)
    if (from !== to) return true
    return to !== undefined && !this.fieldPicker?.keep(before!, after!)
  }

  /** Finds the position of a document in the sorted list, or the position at which to insert it. */
  private positionOf(document: Stored) {
    let [low, high] = [0, this.matching!.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.compare(this.matching![middle]!, document) < 0) low = middle + 1
      else high = middle
    }
    return low
  }
}
