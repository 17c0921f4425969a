/**
 * All documents that the page has received, by collection. Subscriptions add documents with `deliver`, and remove them
 * with `endSubscription`. Screens read them through `index.ts`, and are updated when a result changes. While a call is
 * running, `predict` shows its expected result in place of the delivered documents. Only `src/core/connection` writes
 * here.
 */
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
const allTables = Object.values<CachedTable<Stored>>(tables)

export type DocumentsByCollection = ReadonlyMap<CollectionName, ReadonlyMap<string, Stored>>

/** The documents that the page has now. These maps change whenever documents arrive or are removed. */
export const liveDocuments: DocumentsByCollection = new Map(
  names.map(name => [name, (tables[name] as unknown as CachedTable<Stored>).store.documents]),
)
/** Returns a copy of `liveDocuments` that does not change any more. */
export const documentsNow = () =>
  new Map([...liveDocuments].map(([name, documents]) => [name, new Map(documents)]))

const isFile = (collection: CollectionName) => FILE_COLLECTIONS.includes(collection as FileCollectionName)

const updateReaders = () => {
  const changed = allTables.filter(table => table.store.hasChanged)
  for (const answer of changed.flatMap(table => table.updateQueries())) answer.trigger()
}

let batches = 0

/** Runs several changes as one: effects that read the documents run again once, after the last change. */
export const batch = <T>(changes: () => T): T => {
  batches++
  try {
    return changes()
  } finally {
    if (--batches === 0) updateReaders()
  }
}

/**
 * Stores new and changed documents of a subscription, and removes documents that the subscription no longer includes.
 */
export const deliver = (subscription: number, collection: CollectionName, put: Stored[], removed: string[]) =>
  batch(() => {
    const { store } = tables[collection]
    const documents = isFile(collection) ? (put as FileDocument[]).map(withLink) : put
    for (const document of documents) store.put(subscription, document)
    for (const id of removed) store.remove(subscription, id)
  })

/** Adds documents of the subscription `from` to the subscription `to`, as if the server had sent them again. */
export const share = (collection: CollectionName, ids: readonly string[], from: number, to: number) =>
  batch(() => {
    for (const id of ids) tables[collection].store.share(id, from, to)
  })

/** Ends a subscription. Documents that no other subscription includes are removed. */
export const endSubscription = (subscription: number) =>
  batch(() => {
    for (const { store } of allTables) store.removeSubscription(subscription)
  })

/**
 * Shows the expected result of a method until `endPrediction` is called. `body` changes the documents, and `layer` is a
 * new number that identifies the prediction.
 */
export const predict = (layer: number, body: (tables: Tables) => void) =>
  batch(() => {
    try {
      body(predictingTables(name => tables[name].store, layer))
    } catch {
      // The page cannot predict this call. It shows the result once the server has answered.
      endPrediction(layer)
    }
  })

export const endPrediction = (layer: number) =>
  batch(() => {
    for (const { store } of allTables) store.endPrediction(layer)
  })
