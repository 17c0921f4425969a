import type { CollectionName } from '@/both/collectionNames'
import { copy } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { Query, type Stored } from '@/both/query'
import { selectorOf, type FindArguments } from '@/both/selector'
import type { Table, Tables } from '@/both/tables'
import type { DocumentStore } from './documentStore'

/**
 * Returns a table that reads the present documents, and stores changes as predictions. Reading is not tracked by Vue,
 * so that an effect which calls a method does not depend on these documents.
 */
const predictingTable = (store: DocumentStore, layer: number): Table<Stored> => {
  const find = (...question: FindArguments) =>
    new Query(store, selectorOf(question), question[1] ?? {}).answer()
  return {
    find,
    findOne: (...question) => find(selectorOf(question), { ...question[1], limit: 1 })[0],
    count: (...question) => find(...question).length,
    insert(document) {
      const _id = document._id ?? randomId()
      store.predict(layer, _id, copy({ ...document, _id }))
      return _id
    },
    change(id, edit) {
      const stored = store.documents.get(id)
      if (!stored) return false
      const draft = copy(stored)
      edit(draft)
      store.predict(layer, id, copy(draft))
      return true
    },
    remove(id) {
      if (!store.documents.has(id)) return false
      store.predict(layer, id, undefined)
      return true
    },
  }
}

/**
 * Returns the tables with which a method runs on the page to predict its result. `endPrediction(layer)` removes the
 * changes again.
 */
export const predictingTables = (storeOf: (name: CollectionName) => DocumentStore, layer: number) =>
  new Proxy({} as Tables, {
    get: (_, name) => predictingTable(storeOf(name as CollectionName), layer),
  })
