import { freeze } from '@/both/frozen'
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
  readonly documents: ReadonlyMap<string, Stored>
  arrivalOf(document: Stored): number
}

export interface Change {
  before: Stored | undefined
  after: Stored | undefined
}

/** When more than this share of all documents has changed, searching anew takes less than following. */
const MANY = 0.05

const idsIn = ({ _id }: Selector) => {
  if (typeof _id === 'string') return [_id]
  const wanted = (_id as { $in?: string[] } | undefined)?.$in
  return wanted && [...new Set(wanted)]
}

/** One document is cut down once, so that what has not changed stays the same object. */
const cutter = (fields: NonNullable<FindOptions['fields']>) => {
  const cut = compileFields(fields)
  const known = new WeakMap<Stored, Stored>()
  const cutDown = (document: Stored) => {
    const made = known.get(document) ?? freeze(cut(document))
    known.set(document, made)
    return made
  }
  const keep = (before: Stored, after: Stored) => {
    if (isEqual(cutDown(before), cutDown(after))) known.set(after, cutDown(before))
  }
  return { cutDown, keep }
}

/** One selector with its options, and the documents that it finds, kept up to date change by change. */
export class Query {
  private readonly test: (document: unknown) => boolean
  private readonly compare: (one: Stored, other: Stored) => number
  private readonly cutter?: ReturnType<typeof cutter>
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
    if (options.fields) this.cutter = cutter(options.fields)
  }

  /** With the same members it is the same list as before, so that nobody is woken for nothing. */
  answer(before: readonly Stored[] = []): readonly Stored[] {
    this.matching ??= this.candidates().filter(this.test).sort(this.compare)
    const { skip = 0, limit } = this.options
    const inView = this.matching.slice(skip, limit ? skip + limit : undefined)
    const found = this.cutter ? inView.map(this.cutter.cutDown) : inView
    const isSame = found.length === before.length && found.every((document, at) => document === before[at])
    return isSame ? before : Object.freeze(found)
  }

  /** Tells whether the answer may be another one now. */
  follow(changes: readonly Change[]) {
    if (!this.matching) return false
    if (changes.length > 1 + this.source.documents.size * MANY) {
      this.matching = undefined
      return true
    }
    return changes.filter(change => this.takeIn(change)).length > 0
  }

  private candidates() {
    const { documents } = this.source
    return idsIn(this.selector)?.flatMap(id => documents.get(id) ?? []) ?? [...documents.values()]
  }

  private takeIn({ before, after }: Change) {
    const [didMatch, matches] = [!!before && this.test(before), !!after && this.test(after)]
    if (didMatch) this.matching!.splice(this.positionOf(before!), 1)
    if (matches) this.matching!.splice(this.positionOf(after!), 0, after!)
    if (didMatch && matches) this.cutter?.keep(before!, after!)
    return didMatch || matches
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
