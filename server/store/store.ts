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
import { bodies, dates, indexes } from './indexes'
import { Questions } from './questions'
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
  NAMES.map(name => [name, new Rows(shelf, indexes[name], dates[name], bodies[name])] as const),
)
const followed = new Map([...memory].map(([name, rows]) => [name, new Questions(rows)]))

type Write = { collection: TableName; id: string; hadPlace: boolean; before?: Stored; text?: string }
let writes: Write[] | undefined
type Listener = (changes: Change[]) => void
const consequences = new Set<Listener>()
const listeners = new Set<Listener>()

/** What is kept in memory is exactly what a restart would read. */
const parse = (text: string) => freeze(readWorkouts(decode(text) as Stored))

/** Something was added to a date until it was none any more, or will be none soon. */
export class BeyondAllDays extends Error {}
/** What a document holds since before there was an end may stay, or nothing of it could be changed. */
const checkDates = (text: string, before?: Stored) => {
  for (const [date, time] of text.matchAll(/"\$date":(-?\d+)/g)) {
    const isBeyond = Number(time) < +FIRST_MOMENT || Number(time) > +LAST_MOMENT
    if (isBeyond && !(before && encode(before).includes(date))) throw new BeyondAllDays(time)
  }
}

/** Everybody waits while a transaction writes: no more that is new belongs into one than it was given room for. */
export class TooMuchNew extends Error {}
let room = Infinity
/** What changes add to shorter documents is never too much. */
const LONG = 20_000
const takeRoom = (text: string, before?: Stored) => {
  if (before && text.length < LONG) return
  room -= Math.max(0, text.length - (before ? encode(before).length : 0))
  if (room < 0) throw new TooMuchNew()
}

const put = (collection: TableName, id: string, document?: object) => {
  if (!writes) throw new Error(`Write to ${collection} inside transaction(() => …), after all waiting`)
  const rows = memory.get(collection)!
  const text = document && encode({ ...document, _id: id })
  const before = rows.get(id)
  if (text) checkDates(text, before)
  if (text) takeRoom(text, before)
  writes.push({ collection, id, hadPlace: rows.placeOf(id) !== undefined, before, text })
  // A removed document is forgotten with the commit, so that taking the removal back restores the order.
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
      if (rows.get(id)) throw new Error(`${collection} has a document ${id} already`)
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

const takeBack = (from: number) => {
  for (const { collection, id, hadPlace, before } of writes!.splice(from).reverse()) {
    const rows = memory.get(collection)!
    rows.put(id, before)
    if (!hadPlace) rows.settle(id)
  }
}

/**
 * Runs `work` as a whole or not at all, in memory and on the disk. One inside another belongs to it, but when
 * it throws, only its own writes are taken back.
 */
export function transaction<T>(work: () => T, roomForNew = Infinity): T {
  if (isTelling) throw new Error('What follows from a change belongs into its transaction: beforeCommit(…)')
  const outermost = !writes
  if (outermost) room = roomForNew
  writes ??= []
  const mark = writes.length
  let changes: Change[] = []
  let result: T
  try {
    result = work()
    if (result instanceof Promise) throw new Error('Do all waiting before transaction(() => …)')
    if (outermost) {
      noteWhatFollows()
      changes = commit()
    }
  } catch (error) {
    takeBack(mark)
    throw error
  } finally {
    if (outermost) writes = undefined
  }
  if (changes.length) for (const listener of listeners) tell(() => listener(changes))
  return result
}

/** Whether the running transaction has changed anything so far. */
export const hasWritten = () => !!writes?.length
/** How long the texts are that it has written. */
export const lengthWritten = () => writes?.reduce((sum, { text = '' }) => sum + text.length, 0) ?? 0

/** How much is stored of what is found by this value. */
export const lengthStored = (collection: TableName, path: string, value: string) =>
  disk!.length(memory.get(collection)!.placesAt(path, value))

/** Where the texts are that match one of these patterns, on the disk. */
export const placesOfTexts = (patterns: readonly string[]) =>
  disk!.matching(patterns) as [collection: TableName, id: string][]

const entryOf = (collection: TableName, id: string): Entry => {
  const rows = memory.get(collection)!
  return [rows.placeOf(id)!, collection, id, JSON.stringify(rows.keysIn(rows.get(id)))]
}

const withoutBody = (collection: TableName, id: string) => {
  const [fields, document] = [bodies[collection], memory.get(collection)!.get(id)]
  if (!fields || !document) return undefined
  const others = Object.entries(document).filter(([field]) => !fields.includes(field))
  return { fields, text: encode(Object.fromEntries(others)) }
}

const keyOf = ({ collection, id }: Write) => `${collection} ${id}`

/** What each document was before these writes, and what it is now. */
function changesBy(some: readonly Write[]) {
  const first = new Map<string, Write>()
  for (const write of some) if (!first.has(keyOf(write))) first.set(keyOf(write), write)
  return [...first.values()].map(({ collection, id, before }): Change => ({
    collection,
    before,
    after: memory.get(collection)!.get(id),
  }))
}

/** Something may follow from what follows as well. */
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

/** What is stored is done, whatever becomes of those who are told. */
const tell = (work: () => void) => {
  isTelling = true
  try {
    work()
  } catch (error) {
    console.error('A change was stored, but not passed on:', error)
  } finally {
    isTelling = false
  }
}
let isTelling = false

/** For what follows from a change: the listener writes it, or notes it as due work, in the same transaction. */
export const beforeCommit = (listener: Listener) => void consequences.add(listener)

/** Tells what each transaction changed, once it is on the disk. Only for whom it may fail to reach: a stop ends it. */
export const afterCommit = (listener: Listener) => {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

let disk: Disk | undefined

/**
 * Takes in where everything is; a document itself is read when somebody asks for it. Refused with `FolderInUse`
 * while another server has the folder open.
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
