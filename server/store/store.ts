import { decode, encode } from '@/both/codec'
import { FILE_COLLECTIONS, SERVER_NAMES, type CollectionName } from '@/both/collectionNames'
import { freeze } from '@/both/frozen'
import { randomId } from '@/both/ids'
import {
  compileSelector,
  questionKey,
  selectorOf,
  type FindOptions,
  type Question,
  type Selector,
} from '@/both/selector'
import type { Table, Tables } from '@/both/tables'
import { openDisk, type Disk } from './disk'
import { indexes } from './indexes'
import { arrange } from './query'
import { Rows } from './rows'
import { serverTables, type ServerDocuments } from './serverTables'

type Stored = { readonly _id: string }
export type TableName = CollectionName | keyof ServerDocuments
export type Change = { collection: TableName; before?: Stored; after?: Stored }
/** One question that was asked: a change of a document that it matches may change the answer. */
export type Read = { collection: TableName; matches: (document: Stored) => boolean }

const NAMES = [
  ...Object.keys(SERVER_NAMES),
  ...FILE_COLLECTIONS,
  'Users',
  ...Object.keys(serverTables),
] as TableName[]

const memory = new Map(NAMES.map(name => [name, new Rows(indexes[name])]))

type Write = { collection: TableName; id: string; hadPlace: boolean; before?: Stored; text?: string }
let writes: Write[] | undefined
let reads: Read[] | undefined
let answers: Map<string, { result: readonly Stored[]; reads: Read[] }> | undefined
const listeners = new Set<(changes: Change[]) => void>()

/** What is kept in memory is exactly what a restart would read. */
const parse = (text: string) => freeze(decode(text) as Stored)

const put = (collection: TableName, id: string, document?: object) => {
  if (!writes) throw new Error(`Write to ${collection} inside transaction(() => …), after all waiting`)
  const rows = memory.get(collection)!
  const text = document && encode({ ...document, _id: id })
  writes.push({ collection, id, hadPlace: rows.hasPlace(id), before: rows.get(id), text })
  // A removed document is forgotten with the commit, so that taking the removal back restores the order.
  rows.put(id, text === undefined ? undefined : parse(text))
}

function createTable(collection: TableName): Table<Stored> {
  const rows = memory.get(collection)!

  const matching = (selector: Selector, most = Infinity) => {
    const matches = compileSelector(selector)
    reads?.push({ collection, matches })
    return rows.find(selector, matches, most)
  }
  const search = (selector: Selector, options: FindOptions) => {
    const { sort, skip = 0, limit } = options
    return arrange(matching(selector, sort || !limit ? undefined : skip + limit), options)
  }
  const answer = (selector: Selector, options: FindOptions) => {
    const asked: Read[] = []
    return { result: recordReads(asked, () => search(selector, options)), reads: asked }
  }
  const find = (...asked: Question) => {
    const [selector, options = {}] = [selectorOf(asked), asked[1]]
    if (!answers) return search(selector, options)
    const question = questionKey([collection, selector, options])
    const known = answers.get(question) ?? answer(selector, options)
    answers.set(question, known)
    reads?.push(...known.reads)
    return known.result
  }

  return {
    find,
    findOne: (...asked) => find(selectorOf(asked), { ...asked[1], limit: 1 })[0],
    count: (...asked) => matching(selectorOf(asked)).length,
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
    if (hadPlace) rows.put(id, before)
    else rows.forget(id)
  }
}

/**
 * Runs `work` as a whole or not at all, in memory and on the disk. One inside another belongs to it, but when
 * it throws, only its own writes are taken back.
 */
export function transaction<T>(work: () => T): T {
  const outermost = !writes
  writes ??= []
  const mark = writes.length
  let changes: Change[] = []
  let result: T
  try {
    result = work()
    if (result instanceof Promise) throw new Error('Do all waiting before transaction(() => …)')
    if (outermost) changes = commit()
  } catch (error) {
    takeBack(mark)
    throw error
  } finally {
    if (outermost) writes = undefined
  }
  if (changes.length) tell(changes)
  return result
}

/** Whether the running transaction has changed anything so far. */
export const hasWritten = () => !!writes?.length

function commit(): Change[] {
  const first = new Map<string, Write>()
  const last = new Map<string, Write>()
  for (const write of writes!) {
    const key = `${write.collection} ${write.id}`
    if (!first.has(key)) first.set(key, write)
    last.set(key, write)
  }
  if (!last.size) return []
  if (!disk) throw new Error('The store is not open')
  disk.save([...last.values()])
  const changes = [...first.values()].map(({ collection, id, before }): Change => {
    const rows = memory.get(collection)!
    const after = rows.get(id)
    if (!after) rows.forget(id)
    return { collection, before, after }
  })
  return changes.filter(({ before, after }) => before || after)
}

/** What is stored is done, whatever becomes of those who are told. */
const tell = (changes: Change[]) => {
  for (const listener of listeners) {
    try {
      listener(changes)
    } catch (error) {
      console.error('A change was stored, but not passed on:', error)
    }
  }
}

/** Tells what each transaction changed, once it is on the disk. */
export const afterCommit = (listener: (changes: Change[]) => void) => {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** Runs `work` and notes in `into` everything it asks the store, also when it throws. */
export function recordReads<T>(into: Read[], work: () => T): T {
  const outer = reads
  reads = into
  try {
    return work()
  } finally {
    reads = outer
  }
}

/** Lets `work`, which only reads, ask the same question many times at the price of one. */
export function shareAnswers(work: () => void) {
  answers = new Map()
  try {
    work()
  } finally {
    answers = undefined
  }
}

let disk: Disk | undefined

/** Reads everything from the folder; refused with `FolderInUse` while another server has it open. */
export function openStore(folder: string) {
  if (disk) throw new Error('The store is open already')
  disk = openDisk(folder)
  for (const { collection, id, document } of disk.documents()) {
    memory.get(collection as TableName)?.put(id, parse(document))
  }
}

export function closeStore() {
  disk?.close()
  disk = undefined
  for (const rows of memory.values()) rows.clear()
}
