/**
 * The document store. `db` has a table for each collection: `db.Clients.find({ … })` reads documents, and `insert`,
 * `change` and `remove` write them. Every write must happen inside `transaction(() => …)`, which is synchronous.
 *
 * The documents are stored in one SQLite file (`disk.ts`), and stay in memory once they have been read (`rows.ts`).
 * They are frozen: `change` passes a copy that can be edited. A `Reader` (`questions.ts`) runs queries as live queries.
 * `beforeCommit` and `afterCommit` register listeners for the changes of every transaction.
 */
import { FIRST_MOMENT, LAST_MOMENT } from '@/both/bounds'
import { decode, encode } from '@/both/codec'
import { FILE_COLLECTIONS, SERVER_NAMES } from '@/both/collectionNames'
import { freeze } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { cutterOf, type Stored } from '@/both/query'
import {
  compileSelector,
  isEqual,
  selectorOf,
  sortBy,
  type FindOptions,
  type Question,
  type Selector,
} from '@/both/selector'
import { readWorkouts } from '@/both/storedWorkouts'
import type { Table, Tables } from '@/both/tables'
import { openDisk, type Disk, type Entry } from './disk'
import { longFields, dates, indexes } from './indexes'
import { LiveQueries } from './questions'
import { Rows, type Shelf } from './rows'
import { serverTables, type ServerDocuments, type TableName } from './serverTables'

export type Change = { collection: TableName; before?: Stored; after?: Stored }

const NAMES = [
  ...Object.keys(SERVER_NAMES),
  ...FILE_COLLECTIONS,
  'Users',
  ...Object.keys(serverTables),
] as TableName[]

let lastPlace = 0
const shelf: Shelf = {
  nextPlace: () => ++lastPlace,
  *read(places, without) {
    for (const [place, text] of disk!.texts(places, without)) yield [place, parse(text)]
  },
}
const memory = new Map(
  NAMES.map(name => [name, new Rows(shelf, indexes[name], dates[name], longFields[name])] as const),
)
const followed = new Map([...memory].map(([name, rows]) => [name, new LiveQueries(rows)]))

type Write = { collection: TableName; id: string; hadPlace: boolean; before?: Stored; text?: string }
let writes: Write[] | undefined
type Listener = (changes: Change[]) => void
const consequences = new Set<Listener>()
const listeners = new Set<Listener>()

/** Written documents are parsed from their text again, so that memory holds exactly what a restart would read. */
const parse = (text: string) => freeze(readWorkouts(decode(text) as Stored))

/** Thrown when a document gets a date outside of the years 1900 to 2999, for example by adding days to a date. */
export class DateOutOfRange extends Error {}
/**
 * Dates out of range that the document already had are accepted. Otherwise no field of an old document could be
 * changed.
 */
const checkDates = (text: string, before?: Stored) => {
  for (const [date, time] of text.matchAll(/"\$date":(-?\d+)/g)) {
    const isBeyond = Number(time) < +FIRST_MOMENT || Number(time) > +LAST_MOMENT
    if (isBeyond && !(before && encode(before).includes(date))) throw new DateOutOfRange(time)
  }
}

/**
 * Thrown when a transaction adds more text than its limit, `roomForNew`. Long transactions block all other requests.
 */
export class TransactionTooLarge extends Error {}
let room = Infinity
/**
 * In characters. Changes of documents that are shorter than this do not count towards the limit. New documents always
 * count.
 */
const LONG = 20_000
const takeRoom = (text: string, before?: Stored) => {
  if (before && text.length < LONG) return
  room -= Math.max(0, text.length - (before ? encode(before).length : 0))
  if (room < 0) throw new TransactionTooLarge()
}

const put = (collection: TableName, id: string, document?: object) => {
  if (!writes) throw new Error(`Write to ${collection} only inside transaction(() => …), not after an await`)
  const rows = memory.get(collection)!
  const text = document && encode({ ...document, _id: id })
  const before = rows.get(id)
  if (text) checkDates(text, before)
  if (text) takeRoom(text, before)
  writes.push({ collection, id, hadPlace: rows.placeOf(id) !== undefined, before, text })
  // The row of a removed document is deleted after the commit, so that undoing the removal restores its position.
  rows.put(id, text === undefined ? undefined : parse(text))
}

function createTable(collection: TableName): Table<Stored> {
  const rows = memory.get(collection)!
  const questions = followed.get(collection)!

  const matching = (selector: Selector, options: FindOptions, most?: number) =>
    rows.find(selector, options, compileSelector(selector), most)
  const search = (selector: Selector, options: FindOptions) => {
    const { sort, skip = 0, limit, fields } = options
    const end = limit ? skip + limit : undefined
    const found = sort ? sortBy(matching(selector, options), sort) : matching(selector, options, end)
    const inView = found.slice(skip, end)
    return Object.freeze(fields ? inView.map(cutterOf(fields).cutDown) : inView)
  }
  const find = (...asked: Question) => {
    const [selector, options = {}] = [selectorOf(asked), asked[1]]
    return questions.find(selector, options) ?? search(selector, options)
  }

  return {
    find,
    findOne: (...asked) => find(selectorOf(asked), { ...asked[1], limit: 1 })[0],
    count: (...asked) =>
      questions.count(selectorOf(asked)) ?? matching(selectorOf(asked), { fields: { _id: 1 } }).length,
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

const undoWrites = (from: number) => {
  for (const { collection, id, hadPlace, before } of writes!.splice(from).reverse()) {
    const rows = memory.get(collection)!
    rows.put(id, before)
    if (!hadPlace) rows.settle(id)
  }
}

/**
 * Runs `work` and saves all of its writes, or none if it throws. `work` must be synchronous. A nested transaction is
 * saved together with the outer one; if it throws, only its own writes are undone. `roomForNew` limits how many
 * characters of text the transaction may add.
 */
export function transaction<T>(work: () => T, roomForNew = Infinity): T {
  if (isTelling)
    throw new Error(
      'Listeners of afterCommit cannot write. Use beforeCommit(…) for writes that follow from a change',
    )
  const outermost = !writes
  if (outermost) room = roomForNew
  writes ??= []
  const mark = writes.length
  let changes: Change[] = []
  let result: T
  try {
    result = work()
    if (result instanceof Promise)
      throw new Error('The function in transaction(() => …) must be synchronous. Do all waiting before')
    if (outermost) {
      noteWhatFollows()
      changes = commit()
    }
  } catch (error) {
    undoWrites(mark)
    throw error
  } finally {
    if (outermost) writes = undefined
  }
  if (changes.length) for (const listener of listeners) tell(() => listener(changes))
  return result
}

export const hasWritten = () => !!writes?.length
/** Returns the length of all texts that the running transaction has written so far, in characters. */
export const lengthWritten = () => writes?.reduce((sum, { text = '' }) => sum + text.length, 0) ?? 0

/** Returns the size, in bytes, of all stored documents that have this value at the path. The path must be indexed. */
export const lengthStored = (collection: TableName, path: string, value: string) =>
  disk!.length(memory.get(collection)!.placesAt(path, value))

/** Returns the documents whose stored text matches one of the patterns (SQLite `GLOB`). Searches the whole file. */
export const findByText = (patterns: readonly string[]) =>
  disk!.matching(patterns) as [collection: TableName, id: string][]

const entryOf = (collection: TableName, id: string): Entry => {
  const rows = memory.get(collection)!
  return [rows.placeOf(id)!, collection, id, JSON.stringify(rows.keysIn(rows.get(id)))]
}

const withoutBody = (collection: TableName, id: string) => {
  const [fields, document] = [longFields[collection], memory.get(collection)!.get(id)]
  if (!fields || !document) return undefined
  const others = Object.entries(document).filter(([field]) => !fields.includes(field))
  return { fields, text: encode(Object.fromEntries(others)) }
}

const keyOf = ({ collection, id }: Write) => `${collection} ${id}`

/** Returns one change for each written document: its state before the first of these writes, and its current state. */
function changesBy(some: readonly Write[]) {
  const first = new Map<string, Write>()
  for (const write of some) if (!first.has(keyOf(write))) first.set(keyOf(write), write)
  return [...first.values()].map(({ collection, id, before }): Change => ({
    collection,
    before,
    after: memory.get(collection)!.get(id),
  }))
}

/**
 * Calls the `beforeCommit` listeners with all changes of the transaction. Then calls them with the changes that they
 * have made themselves, until they make no more.
 */
function noteWhatFollows() {
  for (let seen = 0; seen < writes!.length;) {
    const changes = changesBy(writes!.slice(seen))
    seen = writes!.length
    for (const listener of consequences) listener(changes)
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
      without: withoutBody(collection, id),
    })),
  )
  const real = changesBy(writes!).filter(({ before, after }) => !isEqual(before, after))
  for (const [name, questions] of followed) {
    const its = real.filter(({ collection }) => collection === name)
    if (its.length) tell(() => questions.follow(its))
  }
  for (const { collection, id } of last) memory.get(collection)!.settle(id)
  return real
}

/** Calls listeners after a commit. Their errors are only logged, because the changes are already stored. */
const tell = (work: () => void) => {
  isTelling = true
  try {
    work()
  } catch (error) {
    console.error('A change was stored, but a listener failed:', error)
  } finally {
    isTelling = false
  }
}
let isTelling = false

/**
 * Registers a listener for everything that has to follow from a change, such as planning due work. The listener runs in
 * the same transaction and may write. If it throws, the whole transaction is undone.
 */
export const beforeCommit = (listener: Listener) => void consequences.add(listener)

/**
 * Registers a listener that gets the changes of each transaction after they are stored. Use it only where a change may
 * be missed: the server can stop before the listener runs. Returns a function that removes the listener.
 */
export const afterCommit = (listener: Listener) => {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

let disk: Disk | undefined

/**
 * Opens the SQLite file of the folder, or creates it. Reads only the ids and index values of the documents: each
 * document is read when it is first needed. Throws `FolderInUse` if another server has the folder open.
 */
export function openStore(folder: string, isForTests = false) {
  if (disk) throw new Error('The store is open already')
  disk = openDisk(folder, isForTests)
  const paths = NAMES.map(name => [name, [indexes[name] ?? [], dates[name] ?? []].flat()] as const)
  disk.renewKeys(new Map(paths), (collection, text) =>
    JSON.stringify(memory.get(collection as TableName)!.keysIn(decode(text))),
  )
  for (const [places, collections, ids, keys] of disk.entries()) {
    places.forEach((place, at) => memory.get(collections[at] as TableName)?.enter(place, ids[at]!, keys[at]!))
    lastPlace = places.at(-1)!
  }
}

export function closeStore() {
  disk?.close()
  disk = undefined
  for (const rows of memory.values()) rows.clear()
}
