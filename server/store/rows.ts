/**
 * The documents of one collection in memory. Each document has a row with its position and its index values. The
 * document itself is read from the disk when it is first needed. `store.ts` creates one `Rows` for each collection,
 * with the paths listed in `indexes.ts`.
 */
import type { Source, Stored } from '@/both/query'
import { isPlainObject, type FindOptions, type Selector } from '@/both/selector'
import { dayAt, daysWithin, Index, keysOf, type IndexKey, type IndexValue } from './keys'

const UNREAD = Symbol('still on the disk alone')

interface Row {
  /** The position of the document: a number that counts up in the order in which documents were first written. */
  readonly place: number
  document: Stored | undefined | typeof UNREAD
  /** The document without its long fields (`longFields` in `indexes.ts`), if the long fields were not needed so far. */
  brief?: Stored
  /** The day of the document's date field (`dateFields` in `indexes.ts`), if its collection has one. See `dayAt`. */
  day: number | undefined
}

/** Reads documents from the disk. `without` lists fields that are left out. */
export interface DocumentReader {
  nextPlace: () => number
  read: (places: readonly number[], without: readonly string[]) => Iterable<[place: number, document: Stored]>
}

/** The maximum number of documents that are read from the disk at once. */
const SLICE = 500

const sameValues = (some: readonly unknown[], others: readonly unknown[]) =>
  some.length === others.length && some.every((value, at) => value === others[at])

const documentOf = ({ document, brief }: Row) => (document === UNREAD ? brief : document) as Stored
const byPlace = (one: Row, other: Row) => one.place - other.place

/** Finds the documents of one collection by id, by index values, or by searching all of them. */
export class Rows implements Source {
  private readonly rows = new Map<string, Row>()
  private readonly indexes: ReadonlyMap<string, Index<Row>>
  private unread = 0

  constructor(
    private readonly documentReader: DocumentReader,
    paths: readonly string[] = [],
    private readonly date?: string,
    private readonly longFields: readonly string[] = [],
  ) {
    this.indexes = new Map(paths.map(path => [path, new Index(path)]))
  }

  get size() {
    return this.rows.size
  }

  get(id: string) {
    const row = this.rows.get(id)
    if (row?.document === UNREAD) this.readMissing([row])
    return row && documentOf(row)
  }

  placeOf = (id: string) => this.rows.get(id)?.place
  arrivalOf = ({ _id }: Stored) => this.rows.get(_id)!.place

  /** Returns the index values of a document: one list for each indexed path, and one for the day of its date field. */
  indexValuesOf = (document: unknown): IndexValue[][] => [
    ...[...this.indexes.values()].map(index => index.valuesIn(document)),
    ...(this.date ? [[this.dayOf(document) ?? []].flat()] : []),
  ]

  /** Adds a document that is on the disk, without reading it. */
  addUnread(place: number, id: string, keys: readonly (readonly IndexValue[])[]) {
    const row: Row = { place, document: UNREAD, day: keys[this.indexes.size]?.[0] as number | undefined }
    this.rows.set(id, row)
    this.unread++
    let at = 0
    for (const index of this.indexes.values()) for (const value of keys[at++]!) index.add(value, row)
  }

  /**
   * Sets or removes a document. The row of a removed document stays until `deleteIfRemoved`, so that an undo restores
   * its position.
   */
  put(id: string, document: Stored | undefined) {
    const known = this.get(id)
    const row = this.rows.get(id) ?? {
      place: this.documentReader.nextPlace(),
      document: undefined,
      day: undefined,
    }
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

  deleteIfRemoved(id: string) {
    if (!this.rows.get(id)?.document) this.rows.delete(id)
  }

  clear() {
    this.rows.clear()
    this.unread = 0
    for (const index of this.indexes.values()) index.clear()
  }

  /** Returns the first `most` matching documents, sorted by the time when they were first written. */
  find(
    selector: Selector,
    options: FindOptions,
    matches: (document: Stored) => boolean,
    most = Infinity,
  ): Stored[] {
    const { _id: id } = selector
    // A shortcut for queries by id, which are the most frequent.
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

  placesAt = (path: string, value: IndexValue) =>
    [...this.indexes.get(path)!.at(value)].map(({ place }) => place)

  /** Returns index values that lead to every matching document, or undefined if all documents must be searched. */
  keysOf(selector: Selector) {
    const isIndexed = (path: string) => path === '_id' || this.indexes.has(path)
    const count = (keys: readonly IndexKey[]) =>
      keys.reduce(
        (sum, key) => sum + (key.path === '_id' ? 1 : this.indexes.get(key.path)!.at(key.value).size),
        0,
      )
    return keysOf(selector, isIndexed, count)
  }

  /**
   * Returns all rows that may match the selector, and reads their documents. If `most` is limited, the rows are sorted
   * by position.
   */
  private rowsFor(selector: Selector, options: FindOptions, most = Infinity): Iterable<Row> {
    const keys = this.keysOf(selector)
    const rows = keys ? this.rowsOf(keys) : this.rows.values()
    const inOrder = keys && most < Infinity ? [...rows].sort(byPlace) : rows
    if (!this.unread) return inOrder
    const isBrief =
      this.longFields.length > 0 && !this.longFields.some(field => isNeeded(field, selector, options))
    return this.readInSlices(this.withinPeriod(selector, inOrder), most, isBrief)
  }

  /**
   * Leaves out rows whose day is outside of the period that the selector allows, so that their documents are not read.
   */
  private *withinPeriod(selector: Selector, rows: Iterable<Row>) {
    const [first, last] = daysWithin(this.date && selector[this.date])
    for (const row of rows) if (row.day === undefined || (row.day >= first && row.day <= last)) yield row
  }

  private rowsOf(keys: readonly IndexKey[]): Iterable<Row> {
    const rowsOf = ({ path, value }: IndexKey) => {
      if (path !== '_id') return this.indexes.get(path)!.at(value)
      const row = this.rows.get(value as string)
      return row ? [row] : []
    }
    return keys.length === 1 ? rowsOf(keys[0]!) : new Set(keys.flatMap(key => [...rowsOf(key)]))
  }

  /**
   * Reads documents in slices. If only `most` documents are needed, the first slice is small, because it often contains
   * enough matches.
   */
  private *readInSlices(rows: Iterable<Row>, most: number, isBrief: boolean) {
    let slice: Row[] = []
    let size = Math.min(most, SLICE)
    for (const row of rows) {
      if (slice.push(row) < size) continue
      yield* this.readMissing(slice, isBrief)
      slice = []
      size = Math.min(2 * size, SLICE)
    }
    yield* this.readMissing(slice, isBrief)
  }

  private readMissing(rows: readonly Row[], isBrief = false) {
    const isMissing = ({ document, brief }: Row) => document === UNREAD && !(isBrief && brief)
    const unread = new Map(rows.filter(isMissing).map(row => [row.place, row]))
    if (!unread.size) return rows
    for (const [place, document] of this.documentReader.read(
      [...unread.keys()],
      isBrief ? this.longFields : [],
    )) {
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

/** Whether a query needs this field, for its result, its selector or its sort order. */
function isNeeded(field: string, selector: Selector, { fields, sort }: FindOptions) {
  if (!fields) return true
  const isPartOfField = (path: string) => path === field || path.startsWith(`${field}.`)
  const isExcluded = Object.values(fields).includes(0)
    ? fields[field] === 0
    : !Object.keys(fields).some(isPartOfField)
  return !isExcluded || [...pathsIn(selector), ...Object.keys(sort ?? {})].some(isPartOfField)
}
