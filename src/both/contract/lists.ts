import { z } from 'zod'
import { addedLater, list, referenceId, text, type Shape } from './define'

/** One page of a list. */
export const pageWanted = z.object({
  page: z.int().min(1).max(1_000_000),
  /** Lists that grow while they are scrolled ask for longer pages. */
  pageSize: z.int().min(1).max(1000),
  /** Sorts by a column. Default: the list's own order. */
  sort: z.object({ key: text(50), descending: z.boolean() }).optional(),
  search: text(200).optional(),
  /** The ids of items that were just saved. They come first, even if they do not match the search. */
  latest: list(referenceId, 20).optional(),
})
/** The most items that older pages get, which ask for whole lists. */
export const LONGEST_LIST = 1000
export const pageAdded = addedLater(pageWanted, { page: 1, pageSize: LONGEST_LIST })
export type PageWanted = Shape<typeof pageWanted>
