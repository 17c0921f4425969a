import type { LocationQuery } from 'vue-router'

export const textIn = (query: LocationQuery, name: string) => {
  const value = query[name]
  return typeof value === 'string' ? value : ''
}

/** Reads tags from `tags[0]=…&tags[1]=…`, or from several `tags=…`. A single `tags=…` is ignored. */
export const tagsIn = (query: LocationQuery) => {
  const repeated = query.tags
  const numbered = Object.keys(query).filter(key => /^tags\[\d*\]$/.test(key))
  const names = Array.isArray(repeated) ? repeated : numbered.flatMap(key => query[key] ?? [])
  return names.length ? names.filter(name => name !== null) : undefined
}
