/**
 * Which documents are meant, as plain data in the usual document-database form: `{ 'a.b': 1 }`,
 * `{ age: { $gte: 18 } }`, `{ $or: [...] }`.
 */
export type Selector = { readonly [pathOrOperator: string]: unknown }

export interface FindOptions {
  /** Dotted paths with 1 (rising) or -1 (falling), the first one deciding first. */
  readonly sort?: { readonly [path: string]: 1 | -1 }
  readonly skip?: number
  readonly limit?: number
  /** Either the paths to keep (1) or the paths to leave out (0); `_id` is always kept. */
  readonly fields?: { readonly [path: string]: 0 | 1 }
}
