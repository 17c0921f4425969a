import type { LocationQuery } from 'vue-router'

export const textIn = (query: LocationQuery, name: string) => {
  const value = query[name]
  return typeof value === 'string' ? value : ''
}

/** As `tags[0]=…&tags[1]=…`, or the same key again and again. One alone is no list. */
export const tagsIn = (query: LocationQuery) => {
  const repeated = query.tags
  const numbered = Object.keys(query).filter(key => /^tags\[\d*\]$/.test(key))
  const names = Array.isArray(repeated) ? repeated : numbered.flatMap(key => query[key] ?? [])
  return names.length ? names.filter(name => name !== null) : undefined
}
