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

/** What a query is asked of. */
export interface Source {
  readonly size: number
  /** Documents among which are all that the selector matches, with all that the question takes of them. */
  candidates(selector: Selector, options: FindOptions): Stored[]
  /** Without another order, documents stand as they have arrived. A changed one keeps its place. */
  arrivalOf(document: Stored): number
}

export interface Change {
  readonly before?: Stored
  readonly after?: Stored
}

const NONE: readonly Stored[] = Object.freeze([])

/** When more than this share of all documents has changed, searching anew takes less than following. */
const MANY = 0.05

/**
 * Documents never change, so that each is cut down to the same fields only once, and the results of a changed one
 * stay identical where nobody sees the change.
 */
const makeCutter = (fields: NonNullable<FindOptions['fields']>) => {
  const cut = compileFields(fields)
  const known = new WeakMap<Stored, Stored>()
  const cutDown = (document: Stored) => {
    const made = known.get(document) ?? freeze(cut(document))
    known.set(document, made)
    return made
  }
  /** Whether nobody sees the change: then what is left of the document stays the same object. */
  const keep = (before: Stored, after: Stored) => {
    const isSame = isEqual(cutDown(before), cutDown(after))
    if (isSame) known.set(after, cutDown(before))
    return isSame
  }
  return { cutDown, keep }
}

const cutters = new Map<string, ReturnType<typeof makeCutter>>()
export const cutterOf = (fields: NonNullable<FindOptions['fields']>) => {
  const key = JSON.stringify(fields)
  const cutter = cutters.get(key) ?? makeCutter(fields)
  cutters.set(key, cutter)
  return cutter
}

/** One selector with its options, and the documents that it finds, kept up to date change by change. */
export class Query {
  private readonly test: (document: unknown) => boolean
  private readonly compare: (one: Stored, other: Stored) => number
  private readonly cutter?: ReturnType<typeof makeCutter>
  /** Every matching document in order; unset until somebody asks. */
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
    if (options.fields) this.cutter = cutterOf(options.fields)
  }

  /** With the same members it is the same list as before, so that nobody is woken for nothing. */
  answer(before = NONE): readonly Stored[] {
    const { skip = 0, limit } = this.options
    const inView = this.found().slice(skip, limit ? skip + limit : undefined)
    const found = this.cutter ? inView.map(this.cutter.cutDown) : inView
    const isSame = found.length === before.length && found.every((document, at) => document === before[at])
    return isSame ? before : Object.freeze(found)
  }

  count() {
    return this.found().length
  }

  /** Tells whether the answer may be another one now. */
  follow(changes: readonly Change[]) {
    if (!this.matching) return false
    if (changes.length > 1 + this.source.size * MANY) {
      this.matching = undefined
      return true
    }
    return changes.filter(change => this.takeIn(change)).length > 0
  }

  private found() {
    if (this.matching) return this.matching
    const found = this.source.candidates(this.selector, this.options).filter(this.test)
    const { sort } = this.options
    return (this.matching = sort ? sortBy(found, sort) : found.sort(this.compare))
  }

  /** Tells whether the change can be seen. */
  private takeIn({ before, after }: Change) {
    const from = before && this.test(before) ? this.positionOf(before) : undefined
    if (from !== undefined) this.matching!.splice(from, 1)
    const to = after && this.test(after) ? this.positionOf(after) : undefined
    if (to !== undefined) this.matching!.splice(to, 0, after!)
    if (from !== to) return true
    return to !== undefined && !this.cutter?.keep(before!, after!)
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
}
