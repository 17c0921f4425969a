import { z } from 'zod'
import { LONGEST_PAGE } from '../sizes'
import { addedLater, list, referenceId, text, type Shape } from './define'

/** The requested page of a list. */
export const pageWanted = z.object({
  page: z.int().min(1).max(1_000_000),
  /** The number of items. Lists that grow while the user scrolls request longer and longer pages. */
  pageSize: z.int().min(1).max(LONGEST_PAGE),
  /** The column by which the list is sorted. Each list has its own default. */
  sort: z.object({ key: text(50), descending: z.boolean() }).optional(),
  search: text(200).optional(),
  /** The ids of items that the user has just saved. They come first, even if they do not match the search. */
  latest: list(referenceId, 20).optional(),
})
/** The maximum number of items for pages of older versions, which request whole lists. */
export const LONGEST_LIST = 1000
export const pageAdded = addedLater(pageWanted, { page: 1, pageSize: LONGEST_LIST })
export type PageWanted = Shape<typeof pageWanted>
