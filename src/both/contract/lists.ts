import { z } from 'zod'
import { added, list, mentioned, text, type Shape } from './define'

/** One page of a list, as grids ask for it. */
export const pageWanted = z.object({
  page: z.int().min(1).max(1_000_000),
  /** Lists that grow as they are scrolled ask for longer pages. */
  pageSize: z.int().min(1).max(1000),
  /** By one of the grid's columns; without one, the list has an order of its own. */
  sort: z.object({ key: text(50), descending: z.boolean() }).optional(),
  search: text(200).optional(),
  /** What was just saved: it stands on top, whatever is looked for. */
  latest: list(mentioned, 20).optional(),
})
/** What older pages get, which know only whole lists. */
export const LONGEST_LIST = 1000
export const pageAdded = added(pageWanted, { page: 1, pageSize: LONGEST_LIST })
export type PageWanted = Shape<typeof pageWanted>
