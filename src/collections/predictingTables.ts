import type { CollectionName } from '@/both/collectionNames'
import { randomId } from '@/both/ids'
import type { Table, Tables } from '@/both/tables'
import { tables } from './cache'
import type { CachedTable } from './cachedTable'
import type { Stored } from './liveQuery'

const predictingTable = (table: CachedTable<Stored>, layer: number): Table<Stored> => ({
  find: (...args) => table.find(...args),
  findOne: (...args) => table.findOne(...args),
  count: selector => table.count(selector),
  insert(document) {
    const _id = document._id ?? randomId()
    table.predict(layer, _id, { ...document, _id })
    return _id
  },
  change(id, edit) {
    const draft = structuredClone(table.get(id))
    if (!draft) return false
    edit(draft)
    table.predict(layer, id, draft)
    return true
  },
  remove(id) {
    if (!table.get(id)) return false
    table.predict(layer, id, undefined)
    return true
  },
})

/** The cache as the body of a method sees it: its writes are a layer of their own. */
export const predictingTables = (layer: number) =>
  new Proxy({} as Tables, {
    get: (_, name) =>
      predictingTable(tables[name as CollectionName] as unknown as CachedTable<Stored>, layer),
  })
