import type { CollectionName } from './collectionNames'
import type { DocumentOf } from './documents'
import type { FindOptions, Selector } from './selector/types'

/** Reads documents. The documents are frozen: copy a document to change it. */
export interface ReadTable<D extends { _id: string }> {
  /** If the selector is a text, it is the id of a document. */
  find(selector?: Selector | string, options?: FindOptions): readonly D[]
  findOne(selector?: Selector | string, options?: FindOptions): D | undefined
  count(selector?: Selector): number
}

/** Reads and writes documents. */
export interface Table<D extends { _id: string }> extends ReadTable<D> {
  /** Returns the id of the new document. */
  insert(document: Omit<D, '_id'> & { _id?: string }): string
  /** Lets `edit` change a copy of the document, and stores it. Returns false if there is no such document. */
  change(id: string, edit: (draft: D) => void): boolean
  remove(id: string): boolean
}

export type Tables = { readonly [Name in CollectionName]: Table<DocumentOf<Name>> }
