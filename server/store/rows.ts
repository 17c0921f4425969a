import type { Source, Stored } from '@/both/query'
import type { Selector } from '@/both/selector'
import { Index, keysOf, type Key, type Plain } from './keys'

const UNREAD = Symbol('still on the disk alone')

interface Row {
  /** Rows stand in the order in which they were first written. */
  readonly place: number
  document: Stored | undefined | typeof UNREAD
}

/** Where the documents are kept that nobody has asked for since the start. */
export interface Shelf {
  nextPlace: () => number
  read: (places: readonly number[]) => Iterable<[place: number, document: Stored]>
}

/** So many are read at a time. */
const SLICE = 500

const sameValues = (some: readonly unknown[], others: readonly unknown[]) =>
  some.length === others.length && some.every((value, at) => value === others[at])

const documentOf = ({ document }: Row) => document as Stored

/** The documents of one collection, found by their ids and by the indexed paths. */
export class Rows implements Source {
  private readonly rows = new Map<string, Row>()
  private readonly indexes: ReadonlyMap<string, Index<Row>>
  private unread = 0

  constructor(
    private readonly shelf: Shelf,
    paths: readonly string[] = [],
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
  keysIn = (document: unknown) => [...this.indexes.values()].map(index => index.valuesIn(document))

  /** Takes in a document that is on the disk, without a look at it. */
  enter(place: number, id: string, keys: readonly (readonly Plain[])[]) {
    const row: Row = { place, document: UNREAD }
    this.rows.set(id, row)
    this.unread++
    let at = 0
    for (const index of this.indexes.values()) for (const value of keys[at++]!) index.add(value, row)
  }

  /** A document that is removed here keeps its place until all is settled. */
  put(id: string, document: Stored | undefined) {
    const known = this.get(id)
    const row = this.rows.get(id) ?? { place: this.shelf.nextPlace(), document: undefined }
    for (const index of this.indexes.values()) {
      const [before, after] = [index.valuesIn(known), index.valuesIn(document)]
      if (sameValues(before, after)) continue
      for (const value of before) index.delete(value, row)
      for (const value of after) index.add(value, row)
    }
    row.document = document
    this.rows.set(id, row)
  }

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
  find(selector: Selector, matches: (document: Stored) => boolean, most = Infinity): Stored[] {
    const { _id: id } = selector
    // By far the most frequent question.
    if (typeof id === 'string') {
      const document = this.get(id)
      return document && matches(document) ? [document] : []
    }
    const keys = this.keysOf(selector)
    const found: Row[] = []
    for (const row of this.rowsAt(keys)) {
      if (!row.document || !matches(documentOf(row))) continue
      if (found.push(row) >= most && !keys) break
    }
    if (keys) found.sort((one, other) => one.place - other.place)
    return found.slice(0, most).map(documentOf)
  }

  candidates(selector: Selector) {
    return [...this.rowsAt(this.keysOf(selector))].filter(documentOf).map(documentOf)
  }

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

  /** The rows at these keys, or all, with their documents. */
  private rowsAt(keys: readonly Key[] | undefined): Iterable<Row> {
    const rows = keys ? this.rowsOf(keys) : this.rows.values()
    return this.unread ? this.reading(rows) : rows
  }

  private rowsOf(keys: readonly Key[]): Iterable<Row> {
    const rowsOf = ({ path, value }: Key) => {
      if (path !== '_id') return this.indexes.get(path)!.at(value)
      const row = this.rows.get(value as string)
      return row ? [row] : []
    }
    return keys.length === 1 ? rowsOf(keys[0]!) : new Set(keys.flatMap(key => [...rowsOf(key)]))
  }

  private *reading(rows: Iterable<Row>) {
    let slice: Row[] = []
    for (const row of rows) {
      if (slice.push(row) < SLICE) continue
      yield* this.readIn(slice)
      slice = []
    }
    yield* this.readIn(slice)
  }

  private readIn(rows: readonly Row[]) {
    const unread = new Map(rows.filter(row => row.document === UNREAD).map(row => [row.place, row]))
    if (!unread.size) return rows
    for (const [place, document] of this.shelf.read([...unread.keys()]))
      unread.get(place)!.document = document
    this.unread -= unread.size
    return rows
  }
}
