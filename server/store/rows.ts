import type { Selector } from '@/both/selector'
import { keysOf, valuesAt, type Key, type Plain } from './keys'

type Stored = { readonly _id: string }
interface Row {
  /** Rows stand in the order in which they were first written. */
  readonly place: number
  document: Stored | undefined
}

/** Which rows hold a value at one path. */
class Index {
  private readonly keys: readonly string[]
  private readonly rows = new Map<Plain, Set<Row>>()

  constructor(path: string) {
    this.keys = path.split('.')
  }

  at = (value: Plain) => this.rows.get(value)
  clear = () => this.rows.clear()

  move(row: Row, document: Stored | undefined) {
    const [before, after] = [valuesAt(row.document, this.keys), valuesAt(document, this.keys)]
    if (before.length === after.length && before.every((value, at) => value === after[at])) return
    for (const value of before) {
      const rows = this.rows.get(value)
      if (rows?.delete(row) && !rows.size) this.rows.delete(value)
    }
    for (const value of after) this.rows.set(value, (this.rows.get(value) ?? new Set()).add(row))
  }
}

/** The documents of one collection, found by their ids and by the indexed paths. */
export class Rows {
  private readonly rows = new Map<string, Row>()
  private readonly indexes: ReadonlyMap<string, Index>
  private written = 0

  constructor(paths: readonly string[] = []) {
    this.indexes = new Map(paths.map(path => [path, new Index(path)]))
  }

  get = (id: string) => this.rows.get(id)?.document
  hasPlace = (id: string) => this.rows.has(id)

  /** A document that is removed here keeps its place, until it is forgotten. */
  put(id: string, document: Stored | undefined) {
    const row = this.rows.get(id) ?? { place: ++this.written, document: undefined }
    for (const index of this.indexes.values()) index.move(row, document)
    row.document = document
    this.rows.set(id, row)
  }

  forget(id: string) {
    this.put(id, undefined)
    this.rows.delete(id)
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
    const keys = keysOf(selector, this.isIndexed, this.countOf)
    const found: Row[] = []
    for (const row of keys ? this.holding(keys) : this.rows.values()) {
      if (!row.document || !matches(row.document)) continue
      if (found.push(row) >= most && !keys) break
    }
    if (keys) found.sort((one, other) => one.place - other.place)
    return found.slice(0, most).map(({ document }) => document!)
  }

  private isIndexed = (path: string) => path === '_id' || this.indexes.has(path)

  private at({ path, value }: Key): Iterable<Row> {
    if (path !== '_id') return this.indexes.get(path)!.at(value) ?? []
    const row = this.rows.get(value as string)
    return row ? [row] : []
  }

  private countOf = (keys: readonly Key[]) =>
    keys.reduce(
      (sum, { path, value }) => sum + (path === '_id' ? 1 : (this.indexes.get(path)!.at(value)?.size ?? 0)),
      0,
    )

  private holding(keys: readonly Key[]) {
    if (keys.length === 1) return this.at(keys[0]!)
    return new Set(keys.flatMap(key => [...this.at(key)]))
  }
}
