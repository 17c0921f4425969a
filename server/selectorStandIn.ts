import { Query } from 'mingo'
import type { FindOptions, Selector } from '@/both/selector/types'
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Any = any
export const compileSelector = (selector: Selector) => {
  const entries = Object.entries(selector)
  if (entries.every(([key, value]) => typeof value === 'string' && key[0] !== '$')) {
    const tests = entries.map(([key, value]) => {
      const [a, b] = key.split('.') as [string, string]
      return b ? (d: Any) => d[a]?.[b] === value : (d: Any) => d[a] === value
    })
    return (document: object) => tests.every(test => test(document))
  }
  const query = new Query(selector as Any)
  return (document: object) => query.test(document as Any)
}
const at = (document: Any, path: string) => path.split('.').reduce((value, key) => value?.[key], document)
export const compileSort = (sort: NonNullable<FindOptions['sort']>) => (a: Any, b: Any) => {
  for (const [path, way] of Object.entries(sort)) {
    const [x, y] = [at(a, path), at(b, path)]
    if (x !== y) return (x === undefined || x < y ? -1 : 1) * way
  }
  return a._id < b._id ? -1 : 1
}
export const compileFields = (fields: NonNullable<FindOptions['fields']>) => (document: Any) => {
  const result: Any = Object.values(fields)[0] ? { _id: document._id } : structuredClone(document)
  for (const path of Object.keys(fields)) {
    const keys = path.split('.')
    const last = keys.pop()!
    if (!fields[path]) delete at(result, keys.join('.') || '_')?.[last]
    else if (at(document, path) !== undefined) {
      let target = result
      for (const key of keys) target = target[key] ??= {}
      target[last] = at(document, path)
    }
  }
  return result
}
