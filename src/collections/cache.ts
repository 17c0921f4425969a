import { FILE_COLLECTIONS, SERVER_NAMES, type CollectionName } from '@/both/collectionNames'
import type { DocumentOf } from '@/both/documents'
import type { Tables } from '@/both/tables'
import { CachedTable } from './cachedTable'
import type { Stored } from './liveQuery'
import { predictingTables } from './predictingTables'

const woken = new Set<{ notify(): void }>()
let batches = 0

const wake = () => {
  const dependents = [...woken]
  woken.clear()
  for (const dependent of dependents) dependent.notify()
}

/** Several changes that belong together: whoever depends on them runs once, when all are in. */
export const batch = <T>(changes: () => T): T => {
  batches++
  try {
    return changes()
  } finally {
    if (--batches === 0) wake()
  }
}

const BETWEEN_ROUNDS = 30_000
let nextRound: ReturnType<typeof setTimeout> | undefined

/** Results that no screen asks for any more are not kept up to date for ever. */
const lookRound = () => {
  nextRound = undefined
  if (
    Object.values(tables)
      .map(table => table.lookRound())
      .some(Boolean)
  )
    expectRound()
}
const expectRound = () => {
  if (nextRound) return
  nextRound = setTimeout(lookRound, BETWEEN_ROUNDS)
  // In tests and scripts this is no reason to go on.
  if (typeof nextRound === 'object') nextRound.unref()
}

const names = [...Object.keys(SERVER_NAMES), ...FILE_COLLECTIONS, 'Users'] as CollectionName[]
export const tables = Object.fromEntries(
  names.map(name => [name, new CachedTable(name, query => void woken.add(query), expectRound)]),
) as unknown as { readonly [Name in CollectionName]: CachedTable<DocumentOf<Name> & Stored> }

/** Takes in what a subscription delivers: documents new or changed, and ids that it has no more. */
export const deliver = (subscription: number, collection: CollectionName, put: Stored[], removed: string[]) =>
  batch(() => {
    for (const document of put) tables[collection].put(subscription, document)
    for (const id of removed) tables[collection].take(subscription, id)
  })

/** The subscription has ended: what nobody else holds leaves with it. */
export const withdraw = (subscription: number) =>
  batch(() => {
    for (const table of Object.values(tables)) {
      for (const id of table.idsOf(subscription)) table.take(subscription, id)
    }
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
    for (const table of Object.values(tables)) table.endPrediction(layer)
  })
