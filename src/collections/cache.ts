import {
  FILE_COLLECTIONS,
  SERVER_NAMES,
  type CollectionName,
  type FileCollectionName,
} from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'
import type { DocumentOf } from '@/both/documents'
import type { Stored } from '@/both/query'
import type { Tables } from '@/both/tables'
import { CachedTable } from './cachedTable'
import { withLink, type LinkedFile } from './files'
import { predictingTables } from './predictingTables'

const names = [...Object.keys(SERVER_NAMES), ...FILE_COLLECTIONS, 'Users'] as CollectionName[]
type Cached<Name extends CollectionName> = Name extends FileCollectionName ? LinkedFile : DocumentOf<Name>
export const tables = Object.fromEntries(names.map(name => [name, new CachedTable(name)])) as unknown as {
  readonly [Name in CollectionName]: CachedTable<Cached<Name>>
}
const all = Object.values<CachedTable<Stored>>(tables)

export type DocumentsAtHand = ReadonlyMap<CollectionName, ReadonlyMap<string, Stored>>

/** As they are, and go on to change. */
export const documentsAtHand: DocumentsAtHand = new Map(
  names.map(name => [name, (tables[name] as unknown as CachedTable<Stored>).held.documents]),
)
/** As they are at this moment. */
export const documentsNow = () =>
  new Map([...documentsAtHand].map(([name, documents]) => [name, new Map(documents)]))

const isFile = (collection: CollectionName) => FILE_COLLECTIONS.includes(collection as FileCollectionName)

const wake = () => {
  const changed = all.filter(table => table.held.hasChanged)
  for (const answer of changed.flatMap(table => table.settle())) answer.wake()
}

let batches = 0

/** Several changes that belong together: whoever depends on them runs once, when all are in. */
export const batch = <T>(changes: () => T): T => {
  batches++
  try {
    return changes()
  } finally {
    if (--batches === 0) wake()
  }
}

/** Takes in what a subscription delivers: documents new or changed, and ids that it has no more. */
export const deliver = (subscription: number, collection: CollectionName, put: Stored[], removed: string[]) =>
  batch(() => {
    const { held } = tables[collection]
    const documents = isFile(collection) ? (put as FileDocument[]).map(withLink) : put
    for (const document of documents) held.put(subscription, document)
    for (const id of removed) held.take(subscription, id)
  })

/** What one subscription has delivered counts as delivered by the other one, too. */
export const share = (collection: CollectionName, ids: readonly string[], from: number, to: number) =>
  batch(() => {
    for (const id of ids) tables[collection].held.share(id, from, to)
  })

/** The subscription has ended: what nobody else holds leaves with it. */
export const withdraw = (subscription: number) =>
  batch(() => {
    for (const { held } of all) held.withdraw(subscription)
  })

/** Shows what a method is expected to do, above the delivered documents, until `endPrediction`. */
export const predict = (layer: number, body: (tables: Tables) => void) =>
  batch(() => {
    try {
      body(predictingTables(layer))
    } catch {
      // What cannot be foreseen here is the server's to say.
      endPrediction(layer)
    }
  })

export const endPrediction = (layer: number) =>
  batch(() => {
    for (const { held } of all) held.endPrediction(layer)
  })
