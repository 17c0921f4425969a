import { freeze } from '@/both/frozen'
import { compileFields, compileSort } from '@/both/selector'
import type { FindOptions } from '@/both/selector/types'

type Stored = { readonly _id: string }
type Pick = (document: Stored) => Stored

const picks = new Map<string, Pick>()

/** Documents never change, so each is cut down to the same fields only once, and the results stay identical. */
export const pickFields = (fields: NonNullable<FindOptions['fields']>) => {
  const key = JSON.stringify(fields)
  const known = picks.get(key)
  if (known) return known
  const cut = compileFields(fields) as Pick
  const made = new WeakMap<Stored, Stored>()
  const pick: Pick = document => {
    const existing = made.get(document)
    if (existing) return existing
    const result = freeze(cut(document))
    made.set(document, result)
    return result
  }
  picks.set(key, pick)
  return pick
}

/** Sorts, cuts out the wanted stretch, and leaves the wanted fields. */
export const arrange = (found: Stored[], { sort, skip = 0, limit, fields }: FindOptions) => {
  const sorted = sort ? found.sort(compileSort(sort)) : found
  const stretch = skip || limit ? sorted.slice(skip, limit ? skip + limit : undefined) : sorted
  return Object.freeze(fields ? stretch.map(pickFields(fields)) : stretch)
}
