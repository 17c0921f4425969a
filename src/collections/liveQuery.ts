import { shallowRef, triggerRef } from 'vue'
import { freeze } from './frozen'
import {
  compileFields,
  compileSelector,
  compileSort,
  isEqual,
  type FindOptions,
  type Selector,
} from '@/both/selector'

export type Stored = { readonly _id: string }

/** What a query is asked of: the documents as they stand, and the order in which they arrived. */
export interface Source {
  all(): Iterable<Stored>
  get(id: string): Stored | undefined
  arrivalOf(id: string): number
}

/** One document is cut down once, so that what has not changed stays the same object. */
const remembering = (cut: <D extends Stored>(document: D) => D) => {
  const known = new WeakMap<Stored, Stored>()
  return <D extends Stored>(document: D) => {
    const before = known.get(document) as D | undefined
    if (before) return before
    const after = freeze(cut(document))
    known.set(document, after)
    return after
  }
}

/**
 * The result of one selector with its options, kept up to date document by document. Effects that read it run
 * again when the result has changed, and only then.
 */
export class LiveQuery {
  /** Whether somebody has asked since the last look round. */
  wasRead = true
  private readonly signal = shallowRef()
  private readonly test: (document: unknown) => boolean
  private readonly compare: (one: Stored, other: Stored) => number
  private readonly cut: <D extends Stored>(document: D) => D
  private readonly from: number
  private readonly to: number
  /** Every matching document in order; unset while nobody is interested. */
  private matching?: Stored[]
  private result: readonly Stored[] = []
  private isStale = true

  constructor(
    private readonly source: Source,
    selector: Selector,
    { sort, skip = 0, limit = Infinity, fields }: FindOptions,
  ) {
    this.test = compileSelector(selector)
    this.compare = sort
      ? compileSort(sort)
      : (one, other) => source.arrivalOf(one._id) - source.arrivalOf(other._id)
    this.cut = fields ? remembering(compileFields(fields)) : document => document
    this.from = skip
    this.to = skip + limit
  }

  read(): readonly Stored[] {
    void this.signal.value
    this.wasRead = true
    if (!this.matching) {
      this.matching = [...this.source.all()].filter(this.test).sort(this.compare)
      this.isStale = true
    }
    if (this.isStale) this.refresh()
    return this.result
  }

  get isAwake() {
    return !!this.matching
  }

  /** Stops following. Effects that still depend on the result read it again, which wakes it. */
  sleep() {
    this.matching = undefined
    triggerRef(this.signal)
  }

  /** Takes a change in; tells whether the result may have changed. */
  follow(before: Stored | undefined, after: Stored | undefined) {
    if (!this.matching || this.isStale) return this.followUnread(before, after)
    const removedAt = before && this.test(before) ? this.remove(before) : Infinity
    const insertedAt = after && this.test(after) ? this.insert(after) : Infinity
    const isInView = Math.min(removedAt, insertedAt) < this.to && Math.max(removedAt, insertedAt) >= this.from
    this.isStale = isInView && !(removedAt === insertedAt && isEqual(this.cut(before!), this.cut(after!)))
    return this.isStale
  }

  notify() {
    triggerRef(this.signal)
  }

  private followUnread(before: Stored | undefined, after: Stored | undefined) {
    if (!this.matching) return false
    if (before && this.test(before)) this.remove(before)
    if (after && this.test(after)) this.insert(after)
    return false
  }

  /** Where the document stands, or belongs. */
  private positionOf(document: Stored) {
    let [low, high] = [0, this.matching!.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.compare(this.matching![middle]!, document) < 0) low = middle + 1
      else high = middle
    }
    return low
  }

  private remove(document: Stored) {
    const at = this.positionOf(document)
    this.matching!.splice(at, 1)
    return at
  }

  private insert(document: Stored) {
    const at = this.positionOf(document)
    this.matching!.splice(at, 0, document)
    return at
  }

  /** A result with the same members is the same list, so that nobody who watches it is woken for nothing. */
  private refresh() {
    this.isStale = false
    const members = this.matching!.slice(this.from, this.to).map(this.cut)
    const isSame =
      members.length === this.result.length && members.every((member, index) => member === this.result[index])
    if (!isSame) this.result = Object.freeze(members)
  }
}
