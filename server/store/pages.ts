import type { PageWanted } from '@/both/contract/lists'
import { inOrder, type SortValue } from '@/both/inOrder'
import { plainText } from '@/both/plainText'

interface List<Row> {
  /** What people find a row by. */
  text: (row: Row) => string
  /** What a column is sorted by, where that is not the field of its name. */
  columns?: { readonly [key: string]: (row: Row) => SortValue }
  matches?: (row: Row) => boolean
}

const valueIn = <Row>(key: string, columns: List<Row>['columns'] = {}) =>
  Object.hasOwn(columns, key) ? columns[key]! : (row: Row) => (row as Record<string, SortValue>)[key]

/** One page of the rows that somebody may see, and how many are found on all. Each word may stand anywhere. */
export function pageOf<Row extends { readonly _id: string }>(
  rows: readonly Row[],
  { page, pageSize, sort, search = '', latest = [] }: PageWanted,
  { text, columns, matches }: List<Row>,
) {
  const words = plainText(search).split(/\s+/).filter(Boolean)
  const isFound = (row: Row) => {
    const plain = words.length ? plainText(text(row)) : ''
    return words.every(word => plain.includes(word))
  }
  const matching = matches ? rows.filter(matches) : rows
  const found = words.length ? matching.filter(isFound) : matching
  const sorted = sort ? inOrder(found, valueIn(sort.key, columns), sort.descending, 'es') : found
  const onTop = latest.flatMap(id => rows.find(({ _id }) => _id === id) ?? [])
  const all = onTop.length ? [...new Set([...onTop, ...sorted])] : sorted
  return { found: all.slice((page - 1) * pageSize, page * pageSize), count: all.length }
}
