/**
 * The document store. `db` has a table for each collection: `db.Clients.find({ … })` reads documents, and `insert`,
 * `change` and `remove` write them. Every write must happen inside `transaction(() => …)`, which is synchronous.
 *
 * The documents are stored in one SQLite file (`disk.ts`), and stay in memory once they have been read (`rows.ts`).
 * They are frozen: `change` passes a copy that can be edited. A `Reader` (`liveQueries.ts`) runs queries as live
 * queries. What else happens when a document changes is listed in `server/areas/beforeCommit.ts`.
 */
import { FIRST_MOMENT, LAST_MOMENT } from '@/both/bounds'
import { decode, encode } from '@/both/codec'
import { FILE_COLLECTIONS, SERVER_NAMES } from '@/both/collectionNames'
import { freeze } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { fieldPickerFor, type Stored } from '@/both/query'
import {
  compileSelector,
  isEqual,
  selectorOf,
  sortBy,
  type FindOptions,
  type FindArguments,
  type Selector,
} from '@/both/selector'
import { readWorkouts } from '@/both/storedWorkouts'
import type { Table, Tables } from '@/both/tables'
import { openDisk, type Disk, type Entry } from './disk'
import { longFields, dateFields, indexes } from './indexes'
import { LiveQueries } from './liveQueries'
import { Rows, type DocumentReader } from './rows'
import { serverTables, type ServerDocuments, type TableName } from './serverTables'

export type Change = { collection: TableName; before?: Stored; after?: Stored }

const NAMES = [
  ...Object.keys(SERVER_NAMES),
  ...FILE_COLLECTIONS,
  'Users',
  ...Object.keys(serverTables),
] as TableName[]

let lastPlace = 0
const documentReader: DocumentReader = {
  nextPlace: () => ++lastPlace,
  *read(places, without) {
    for (const [place, text] of disk!.texts(places, without)) yield [place, parse(text)]
  },
}
const rowsOf = new Map(
  NAMES.map(
    name => [name, new Rows(documentReader, indexes[name], dateFields[name], longFields[name])] as const,
  ),
)
const liveQueries = new Map([...rowsOf].map(([name, rows]) => [name, new LiveQueries(rows)]))

type Write = { collection: TableName; id: string; hadPlace: boolean; before?: Stored; text?: string }
let writes: Write[] | undefined
type Listener = (changes: Change[]) => void
let beforeCommit: Listener
const afterCommitListeners = new Set<Listener>()

/**
 * Converts the stored text to a document. Written documents are converted to text and back, so that the memory contains
 * exactly what a restart would read.
 */
const parse = (text: string) => freeze(readWorkouts(decode(text) as Stored))

/** Thrown when a document gets a date outside of the years 1900 to 2999, for example by adding days to a date. */
export class DateOutOfRange extends Error {}
/**
 * Throws if the text contains a date that is out of range. Dates that the stored document already contains are
 * accepted, because otherwise no field of such a document could be changed.
 */
const checkDates = (text: string, before?: Stored) => {
  for (const [date, time] of text.matchAll(/"\$date":(-?\d+)/g)) {
    const isBeyond = Number(time) < +FIRST_MOMENT || Number(time) > +LAST_MOMENT
    if (isBeyond && !(before && encode(before).includes(date))) throw new DateOutOfRange(time)
  }
}

/**
 * Thrown when a transaction adds more text than its limit, `longestNewText`. Long transactions block all other
 * requests.
 */
export class TransactionTooLarge extends Error {}
let remainingLength = Infinity
/** In characters. Shorter documents can be changed without limit: only the text of longer ones is counted. */
const SHORT_DOCUMENT = 20_000
const countNewText = (text: string, before?: Stored) => {
  if (before && text.length < SHORT_DOCUMENT) return
  remainingLength -= Math.max(0, text.length - (before ? encode(before).length : 0))
  if (remainingLength < 0) throw new TransactionTooLarge()
}

const put = (collection: TableName, id: string, document?: object) => {
  if (!writes) throw new Error(`Write to ${collection} only inside transaction(() => …), not after an await`)
  const rows = rowsOf.get(collection)!
  const text = document && encode({ ...document, _id: id })
  const before = rows.get(id)
  if (text) checkDates(text, before)
  if (text) countNewText(text, before)
  writes.push({ collection, id, hadPlace: rows.placeOf(id) !== undefined, before, text })
  // The row of a removed document is deleted after the commit, so that undoing the removal restores its position.
  rows.put(id, text === undefined ? undefined : parse(text))
}

function createTable(collection: TableName): Table<Stored> {
  const rows = rowsOf.get(collection)!
  const queries = liveQueries.get(collection)!

  const matching = (selector: Selector, options: FindOptions, most?: number) =>
    rows.find(selector, options, compileSelector(selector), most)
  const search = (selector: Selector, options: FindOptions) => {
    const { sort, skip = 0, limit, fields } = options
    const end = limit ? skip + limit : undefined
    const found = sort ? sortBy(matching(selector, options), sort) : matching(selector, options, end)
    const page = found.slice(skip, end)
    return Object.freeze(fields ? page.map(fieldPickerFor(fields).pickFields) : page)
  }
  const find = (...asked: FindArguments) => {
    const [selector, options = {}] = [selectorOf(asked), asked[1]]
    return queries.find(selector, options) ?? search(selector, options)
  }

  return {
    find,
    findOne: (...asked) => find(selectorOf(asked), { ...asked[1], limit: 1 })[0],
    count: (...asked) =>
      queries.count(selectorOf(asked)) ?? matching(selectorOf(asked), { fields: { _id: 1 } }).length,
    insert(document) {
      const id = document._id ?? randomId()
      if (rows.get(id)) throw new Error(`${collection} already has a document ${id}`)
      put(collection, id, document)
      return id
    },
    change(id, edit) {
      const before = rows.get(id)
      if (!before) return false
      const draft = structuredClone(before)
      edit(draft)
      put(collection, id, draft)
      return true
    },
    remove(id) {
      if (!rows.get(id)) return false
      put(collection, id)
      return true
    },
  }
}

export const db = Object.fromEntries(NAMES.map(name => [name, createTable(name)])) as unknown as Tables & {
  readonly [Name in keyof ServerDocuments]: Table<ServerDocuments[Name]>
}

/** The type of the documents in a collection. */
export type DocumentIn<Name extends TableName> = ReturnType<(typeof db)[Name]['find']>[number]
/** A change of a document in one of these collections. */
export type ChangeOf<Name extends TableName> = {
  [Each in Name]: { collection: Each; before?: DocumentIn<Each>; after?: DocumentIn<Each> }
}[Name]

const undoWrites = (from: number) => {
  for (const { collection, id, hadPlace, before } of writes!.splice(from).reverse()) {
    const rows = rowsOf.get(collection)!
    rows.put(id, before)
    if (!hadPlace) rows.deleteIfRemoved(id)
  }
}

/**
 * Runs `work` and saves all of its writes, or none if it throws. `work` must be synchronous. A nested transaction is
 * saved together with the outer one; if it throws, only its own writes are undone. `longestNewText` limits how many
 * characters of text the transaction may add.
 */
export function transaction<T>(work: () => T, longestNewText = Infinity): T {
  if (isNotifying)
    throw new Error(
      'Listeners of afterCommit cannot write. Writes that follow from a change belong in areas/beforeCommit.ts',
    )
  const outermost = !writes
  if (outermost) remainingLength = longestNewText
  writes ??= []
  const writesBefore = writes.length
  let changes: Change[] = []
  let result: T
  try {
    result = work()
    if (result instanceof Promise)
      throw new Error('The function in transaction(() => …) must be synchronous. Do all waiting before')
    if (outermost) {
      runBeforeCommit()
      changes = commit()
    }
  } catch (error) {
    undoWrites(writesBefore)
    throw error
  } finally {
    if (outermost) writes = undefined
  }
  if (changes.length) for (const listener of afterCommitListeners) notify(() => listener(changes))
  return result
}

export const hasWritten = () => !!writes?.length
/** Returns the length of all texts that the running transaction has written so far, in characters. */
export const lengthWritten = () => writes?.reduce((sum, { text = '' }) => sum + text.length, 0) ?? 0

/** Returns the size, in bytes, of all stored documents that have this value at the path. The path must be indexed. */
export const lengthStored = (collection: TableName, path: string, value: string) =>
  disk!.length(rowsOf.get(collection)!.placesAt(path, value))

/** Returns the documents whose stored text matches one of the patterns (SQLite `GLOB`). Searches the whole file. */
export const findByText = (patterns: readonly string[]) =>
  disk!.findByText(patterns) as [collection: TableName, id: string][]

const entryOf = (collection: TableName, id: string): Entry => {
  const rows = rowsOf.get(collection)!
  return [rows.placeOf(id)!, collection, id, JSON.stringify(rows.indexValuesOf(rows.get(id)))]
}

const briefOf = (collection: TableName, id: string) => {
  const [fields, document] = [longFields[collection], rowsOf.get(collection)!.get(id)]
  if (!fields || !document) return undefined
  const others = Object.entries(document).filter(([field]) => !fields.includes(field))
  return { fields, text: encode(Object.fromEntries(others)) }
}

const keyOf = ({ collection, id }: Write) => `${collection} ${id}`

/**
 * Combines several writes to the same document into one change, from the state before the first write to the current
 * state.
 */
function changesBy(some: readonly Write[]) {
  const first = new Map<string, Write>()
  for (const write of some) if (!first.has(keyOf(write))) first.set(keyOf(write), write)
  return [...first.values()].map(({ collection, id, before }): Change => ({
    collection,
    before,
    after: rowsOf.get(collection)!.get(id),
  }))
}

/**
 * Calls `beforeCommit` with all changes of the transaction. If it writes, calls it again with the new changes, until
 * there are no more.
 */
function runBeforeCommit() {
  for (let seen = 0; seen < writes!.length;) {
    const changes = changesBy(writes!.slice(seen))
    seen = writes!.length
    beforeCommit(changes)
  }
}

function commit(): Change[] {
  const last = [...new Map(writes!.map(write => [keyOf(write), write])).values()]
  if (!last.length) return []
  if (!disk) throw new Error('The store is not open')
  disk.save(
    last.map(({ collection, id, text }) => ({
      entry: entryOf(collection, id),
      text,
      without: briefOf(collection, id),
    })),
  )
  const realChanges = changesBy(writes!).filter(({ before, after }) => !isEqual(before, after))
  for (const [name, queries] of liveQueries) {
    const ownChanges = realChanges.filter(({ collection }) => collection === name)
    if (ownChanges.length) notify(() => queries.follow(ownChanges))
  }
  for (const { collection, id } of last) rowsOf.get(collection)!.deleteIfRemoved(id)
  return realChanges
}

/** Calls listeners after a commit. Their errors are only logged, because the changes are already stored. */
const notify = (work: () => void) => {
  isNotifying = true
  try {
    work()
  } catch (error) {
    console.error('A change was stored, but a listener failed:', error)
  } finally {
    isNotifying = false
  }
}
let isNotifying = false

/**
 * Registers a listener that gets the changes of each transaction after they are stored. Use it only where a change may
 * be missed: the server can stop before the listener runs. Returns a function that removes the listener.
 */
export const afterCommit = (listener: Listener) => {
  afterCommitListeners.add(listener)
  return () => afterCommitListeners.delete(listener)
}

let disk: Disk | undefined

/**
 * Opens the SQLite file of the folder, or creates it. Reads only the ids and index values of the documents: each
 * document is read when it is first needed. Throws `FolderInUse` if another server has the folder open.
 *
 * `listener` gets the changes of each transaction before they are stored. It can add further writes to the transaction,
 * such as due work. If it throws, the whole transaction is undone.
 */
export function openStore(folder: string, listener: Listener, isForTests = false) {
  if (disk) throw new Error('The store is open already')
  beforeCommit = listener
  disk = openDisk(folder, isForTests)
  const paths = NAMES.map(name => [name, [indexes[name] ?? [], dateFields[name] ?? []].flat()] as const)
  disk.renewKeys(new Map(paths), (collection, text) =>
    JSON.stringify(rowsOf.get(collection as TableName)!.indexValuesOf(decode(text))),
  )
  for (const [places, collections, ids, keys] of disk.entries()) {
    places.forEach((place, at) =>
      rowsOf.get(collections[at] as TableName)?.addUnread(place, ids[at]!, keys[at]!),
    )
    lastPlace = places.at(-1)!
  }
}

export function closeStore() {
  disk?.close()
  disk = undefined
  for (const rows of rowsOf.values()) rows.clear()
}
