import type { Source, Stored } from '@/both/query'
import type { Selector } from '@/both/selector'
import { Index, keysOf, type Key } from './keys'

interface Row {
  /** Rows stand in the order in which they were first written. */
  readonly place: number
  document: Stored | undefined
}

const sameValues = (some: readonly unknown[], others: readonly unknown[]) =>
  some.length === others.length && some.every((value, at) => value === others[at])

const documentOf = ({ document }: Row) => document!

/** The documents of one collection, found by their ids and by the indexed paths. */
export class Rows implements Source {
  private readonly rows = new Map<string, Row>()
  private readonly indexes: ReadonlyMap<string, Index<Row>>
  private written = 0

  constructor(paths: readonly string[] = []) {
    this.indexes = new Map(paths.map(path => [path, new Index(path)]))
  }

  get size() {
    return this.rows.size
  }

  get = (id: string) => this.rows.get(id)?.document
  hasPlace = (id: string) => this.rows.has(id)
  arrivalOf = ({ _id }: Stored) => this.rows.get(_id)!.place

  /** A document that is removed here keeps its place until all is settled. */
  put(id: string, document: Stored | undefined) {
    const row = this.rows.get(id) ?? { place: ++this.written, document: undefined }
    for (const index of this.indexes.values()) {
      const [before, after] = [index.valuesIn(row.document), index.valuesIn(document)]
      if (sameValues(before, after)) continue
      for (const value of before) index.delete(value, row)
      for (const value of after) index.add(value, row)
    }
    row.document = document
    this.rows.set(id, row)
  }

  /** Takes away the place of a document that is gone. */
  settle(id: string) {
    if (!this.get(id)) this.rows.delete(id)
  }

  clear() {
    this.rows.clear()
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
      if (!row.document || !matches(row.document)) continue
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

  private rowsAt(keys: readonly Key[] | undefined): Iterable<Row> {
    if (!keys) return this.rows.values()
    const rowsOf = ({ path, value }: Key) => {
      if (path !== '_id') return this.indexes.get(path)!.at(value)
      const row = this.rows.get(value as string)
      return row ? [row] : []
    }
    return keys.length === 1 ? rowsOf(keys[0]!) : new Set(keys.flatMap(key => [...rowsOf(key)]))
  }
}
