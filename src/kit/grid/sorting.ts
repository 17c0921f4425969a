import type { Column } from './columns'

export interface Sort {
  key: string
  descending: boolean
}

/** Returns the sort order after a click on a column. A second click on the same column reverses the order. */
export const nextSort = (sort: Sort | undefined, { key, highestFirst = false }: Column): Sort => ({
  key,
  descending: sort?.key === key ? !sort.descending : highestFirst,
})
