import type { Source, Stored } from '@/both/query'
import { isPlainObject, type FindOptions, type Selector } from '@/both/selector'
import { dayAt, daysWithin, Index, keysOf, type Key, type Plain } from './keys'

const UNREAD = Symbol('still on the disk alone')

interface Row {
  /** Rows stand in the order in which they were first written. */
  readonly place: number
  document: Stored | undefined | typeof UNREAD
  /** What was read of it without its body. */
  brief?: Stored
  /** Of its date, where the collection has one. */
  day: number | undefined
}

/** Where the documents are kept that nobody has asked for since the start. */
export interface Shelf {
  nextPlace: () => number
  read: (places: readonly number[], without: readonly string[]) => Iterable<[place: number, document: Stored]>
}

/** So many are read at a time. */
const SLICE = 500

const sameValues = (some: readonly unknown[], others: readonly unknown[]) =>
  some.length === others.length && some.every((value, at) => value === others[at])

const documentOf = ({ document, brief }: Row) => (document === UNREAD ? brief : document) as Stored
const byPlace = (one: Row, other: Row) => one.place - other.place

/** The documents of one collection, found by their ids and by the indexed paths. */
export class Rows implements Source {
  private readonly rows = new Map<string, Row>()
  private readonly indexes: ReadonlyMap<string, Index<Row>>
  private unread = 0

  constructor(
    private readonly shelf: Shelf,
    paths: readonly string[] = [],
    private readonly date?: string,
    private readonly body: readonly string[] = [],
  ) {
    this.indexes = new Map(paths.map(path => [path, new Index(path)]))
  }

  get size() {
    return this.rows.size
  }

  get(id: string) {
    const row = this.rows.get(id)
    if (row?.document === UNREAD) this.readIn([row])
    return row && documentOf(row)
  }

  placeOf = (id: string) => this.rows.get(id)?.place
  arrivalOf = ({ _id }: Stored) => this.rows.get(_id)!.place

  /** The values by which a document is found, path by path. */
  keysIn = (document: unknown): Plain[][] => [
    ...[...this.indexes.values()].map(index => index.valuesIn(document)),
    ...(this.date ? [[this.dayOf(document) ?? []].flat()] : []),
  ]

  /** Takes in a document that is on the disk, without a look at it. */
  enter(place: number, id: string, keys: readonly (readonly Plain[])[]) {
    const row: Row = { place, document: UNREAD, day: keys[this.indexes.size]?.[0] as number | undefined }
    this.rows.set(id, row)
    this.unread++
    let at = 0
    for (const index of this.indexes.values()) for (const value of keys[at++]!) index.add(value, row)
  }

  /** A document that is removed here keeps its place until all is settled. */
  put(id: string, document: Stored | undefined) {
    const known = this.get(id)
    const row = this.rows.get(id) ?? { place: this.shelf.nextPlace(), document: undefined, day: undefined }
    for (const index of this.indexes.values()) {
      const [before, after] = [index.valuesIn(known), index.valuesIn(document)]
      if (sameValues(before, after)) continue
      for (const value of before) index.delete(value, row)
      for (const value of after) index.add(value, row)
    }
    row.document = document
    row.day = this.dayOf(document)
    this.rows.set(id, row)
  }

  private dayOf = (document: unknown) => (this.date ? dayAt(document, this.date) : undefined)

  /** Takes away the place of a document that is gone. */
  settle(id: string) {
    if (!this.rows.get(id)?.document) this.rows.delete(id)
  }

  clear() {
    this.rows.clear()
    this.unread = 0
    for (const index of this.indexes.values()) index.clear()
  }

  /** The first documents that match, in the order of the collection. */
  find(
    selector: Selector,
    options: FindOptions,
    matches: (document: Stored) => boolean,
    most = Infinity,
  ): Stored[] {
    const { _id: id } = selector
    // By far the most frequent question.
    if (typeof id === 'string') {
      const document = this.get(id)
      return document && matches(document) ? [document] : []
    }
    const found: Row[] = []
    for (const row of this.rowsFor(selector, options, most)) {
      if (row.document && matches(documentOf(row)) && found.push(row) >= most) break
    }
    return found.sort(byPlace).map(documentOf)
  }

  candidates(selector: Selector, options: FindOptions) {
    return [...this.rowsFor(selector, options)].filter(documentOf).map(documentOf)
  }

  placesAt = (path: string, value: Plain) => [...this.indexes.get(path)!.at(value)].map(({ place }) => place)

  /** By which keys all that the selector matches can be found. */
  keysOf(selector: Selector) {
    const isIndexed = (path: string) => path === '_id' || this.indexes.has(path)
    const count = (keys: readonly Key[]) =>
      keys.reduce(
        (sum, key) => sum + (key.path === '_id' ? 1 : this.indexes.get(key.path)!.at(key.value).size),
        0,
      )
    return keysOf(selector, isIndexed, count)
  }

  /** The rows among which all are that the selector matches, with their documents; in order when only `most` are wanted. */
  private rowsFor(selector: Selector, options: FindOptions, most = Infinity): Iterable<Row> {
    const keys = this.keysOf(selector)
    const rows = keys ? this.rowsOf(keys) : this.rows.values()
    const inOrder = keys && most < Infinity ? [...rows].sort(byPlace) : rows
    if (!this.unread) return inOrder
    const isBrief = this.body.length > 0 && !this.body.some(field => isAskedFor(field, selector, options))
    return this.reading(this.within(selector, inOrder), most, isBrief)
  }

  /** Without those whose day tells already that they do not match. */
  private *within(selector: Selector, rows: Iterable<Row>) {
    const [first, last] = daysWithin(this.date && selector[this.date])
    for (const row of rows) if (row.day === undefined || (row.day >= first && row.day <= last)) yield row
  }

  private rowsOf(keys: readonly Key[]): Iterable<Row> {
    const rowsOf = ({ path, value }: Key) => {
      if (path !== '_id') return this.indexes.get(path)!.at(value)
      const row = this.rows.get(value as string)
      return row ? [row] : []
    }
    return keys.length === 1 ? rowsOf(keys[0]!) : new Set(keys.flatMap(key => [...rowsOf(key)]))
  }

  /** Of a few that are wanted, the first ones will often do. */
  private *reading(rows: Iterable<Row>, most: number, isBrief: boolean) {
    let slice: Row[] = []
    let size = Math.min(most, SLICE)
    for (const row of rows) {
      if (slice.push(row) < size) continue
      yield* this.readIn(slice, isBrief)
      slice = []
      size = Math.min(2 * size, SLICE)
    }
    yield* this.readIn(slice, isBrief)
  }

  private readIn(rows: readonly Row[], isBrief = false) {
    const isMissing = ({ document, brief }: Row) => document === UNREAD && !(isBrief && brief)
    const unread = new Map(rows.filter(isMissing).map(row => [row.place, row]))
    if (!unread.size) return rows
    for (const [place, document] of this.shelf.read([...unread.keys()], isBrief ? this.body : [])) {
      const row = unread.get(place)!
      if (isBrief) row.brief = document
      else Object.assign(row, { document, brief: undefined })
    }
    if (!isBrief) this.unread -= unread.size
    return rows
  }
}

const pathsIn = (selector: unknown): string[] => {
  if (Array.isArray(selector)) return selector.flatMap(pathsIn)
  if (!isPlainObject(selector)) return []
  return Object.entries(selector).flatMap(([path, condition]) =>
    path.startsWith('$') ? pathsIn(condition) : [path],
  )
}

/** Whether a question takes anything of this field. */
function isAskedFor(field: string, selector: Selector, { fields, sort }: FindOptions) {
  if (!fields) return true
  const isOfIt = (path: string) => path === field || path.startsWith(`${field}.`)
  const isLeftOut = Object.values(fields).includes(0)
    ? fields[field] === 0
    : !Object.keys(fields).some(isOfIt)
  return !isLeftOut || [...pathsIn(selector), ...Object.keys(sort ?? {})].some(isOfIt)
}
