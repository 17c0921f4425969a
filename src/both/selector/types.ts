/**
 * Selects documents. Has the usual form of selectors in document databases:
 * `{ 'a.b': 1 }`, `{ age: { $gte: 18 } }`, `{ $or: [...] }`.
 */
export type Selector = { readonly [pathOrOperator: string]: unknown }

export interface FindOptions {
  /** Dotted paths with 1 (ascending) or -1 (descending). The first path has priority. */
  readonly sort?: { readonly [path: string]: 1 | -1 }
  readonly skip?: number
  readonly limit?: number
  /** Either the paths to keep (1), or the paths to leave out (0). `_id` is always kept. */
  readonly fields?: { readonly [path: string]: 0 | 1 }
}
