import type { CollectionName } from './collectionNames'
import type { DocumentOf } from './documents'
import type { FindOptions, Selector } from './selector/types'

/** Reading documents. What comes back is frozen: whoever wants to change one copies it. */
export interface ReadTable<D extends { _id: string }> {
  /** A text as selector is an id. */
  find(selector?: Selector | string, options?: FindOptions): readonly D[]
  findOne(selector?: Selector | string, options?: FindOptions): D | undefined
  count(selector?: Selector): number
}

/** Reading and writing, for the bodies of methods. */
export interface Table<D extends { _id: string }> extends ReadTable<D> {
  /** Gives the new document's id. */
  insert(document: Omit<D, '_id'> & { _id?: string }): string
  /** Hands a copy of the stored document to `edit` and stores what it makes of it. False: no such document. */
  change(id: string, edit: (draft: D) => void): boolean
  remove(id: string): boolean
}

export type Tables = { readonly [Name in CollectionName]: Table<DocumentOf<Name>> }
