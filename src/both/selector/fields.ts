/** Reduces documents to the fields that a query requests. */
import type { FindOptions } from './types'
import { isPlainObject } from './values'

/** The requested fields, nested by the parts of their paths. `true` stands for a whole value. */
interface Tree {
  [key: string]: Tree | true
}

const addPath = (tree: Tree, [key, ...below]: string[]) => {
  // The whole value is included already.
  if (tree[key!] === true) return
  if (below.length) addPath((tree[key!] ??= {}) as Tree, below)
  else tree[key!] = true
}

const treeOf = (paths: string[]) => {
  const tree: Tree = {}
  for (const path of paths) addPath(tree, path.split('.'))
  return tree
}

const keepFields = (value: unknown, tree: Tree): unknown => {
  if (Array.isArray(value)) return value.filter(isPlainObject).map(member => keepFields(member, tree))
  if (!isPlainObject(value)) return undefined
  const result: Record<string, unknown> = {}
  for (const [key, below] of Object.entries(tree)) {
    const field = below === true ? value[key] : keepFields(value[key], below)
    if (field !== undefined) result[key] = field
  }
  return result
}

const omitFields = (value: unknown, tree: Tree): unknown => {
  if (Array.isArray(value)) return value.map(member => omitFields(member, tree))
  if (!isPlainObject(value)) return value
  const result: Record<string, unknown> = {}
  for (const [key, field] of Object.entries(value)) {
    const below = tree[key]
    if (below !== true) result[key] = below ? omitFields(field, below) : field
  }
  return result
}

/** Returns a function that reduces documents to the requested fields. `_id` always stays. */
export const compileFields = (fields: FindOptions['fields'] = {}) => {
  const named = Object.entries(fields).filter(([path]) => path !== '_id')
  const keptPaths = named.filter(([, keeps]) => keeps).map(([path]) => path)
  if (!named.length && fields._id !== 1) return <D extends { _id: string }>(document: D) => document
  if (keptPaths.length && keptPaths.length < named.length)
    throw new Error('The option `fields` must either keep fields or leave them out, not both')
  const tree = treeOf(keptPaths.length || !named.length ? ['_id', ...keptPaths] : named.map(([path]) => path))
  const cut = keptPaths.length || !named.length ? keepFields : omitFields
  return <D extends { _id: string }>(document: D) => cut(document, tree) as D
}
