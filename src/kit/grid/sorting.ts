export interface Sort {
  key: string
  descending: boolean
}

/** Returns the sort order after a click on a column: first ascending, then descending, then the original order. */
export const nextSort = (sort: Sort | undefined, key: string): Sort | undefined => {
  if (sort?.key !== key) return { key, descending: false }
  return sort.descending ? undefined : { key, descending: true }
}
