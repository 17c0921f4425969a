export interface Sort {
  key: string
  descending: boolean
}

/** One click sorts up, the next down, the third leaves the given order. */
export const nextSort = (sort: Sort | undefined, key: string): Sort | undefined => {
  if (sort?.key !== key) return { key, descending: false }
  return sort.descending ? undefined : { key, descending: true }
}
