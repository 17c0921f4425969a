import type { PageWanted } from '@/both/contract/lists'
import { sortRows, type SortValue } from '@/both/sortRows'
import { plainText } from '@/both/plainText'

interface ListOptions<Row> {
  /** Returns the searchable text of a row. */
  text: (row: Row) => string
  /** For columns that are not sorted by the field with the same name: functions that return the value to sort by. */
  columns?: { readonly [key: string]: (row: Row) => SortValue }
  matches?: (row: Row) => boolean
}

const valueIn = <Row>(key: string, columns: ListOptions<Row>['columns'] = {}) =>
  Object.hasOwn(columns, key) ? columns[key]! : (row: Row) => (row as Record<string, SortValue>)[key]

/**
 * Returns the rows that contain the whole search text, such as "Bono 7". If there are none, returns the rows that
 * contain all its words, in any order.
 */
function search<Row>(rows: readonly Row[], typed: string, text: ListOptions<Row>['text']) {
  const wanted = plainText(typed.trim())
  if (!wanted) return rows
  const searchable = rows.map(row => ({ row, plain: plainText(text(row)) }))
  const exactMatches = searchable.filter(({ plain }) => plain.includes(wanted))
  const words = wanted.split(/\s+/)
  const found = exactMatches.length
    ? exactMatches
    : searchable.filter(({ plain }) => words.every(word => plain.includes(word)))
  return found.map(({ row }) => row)
}

/**
 * Returns one page of a list, and the number of rows on all pages. Rows whose ids are in `latest` come first, even if
 * they do not match the search.
 */
export function pageOf<Row extends { readonly _id: string }>(
  rows: readonly Row[],
  { page, pageSize, sort, search: typed = '', latest = [] }: PageWanted,
  { text, columns, matches }: ListOptions<Row>,
) {
  const found = search(matches ? rows.filter(matches) : rows, typed, text)
  const sorted = sort ? sortRows(found, valueIn(sort.key, columns), sort.descending, 'es') : found
  const onTop = latest.flatMap(id => rows.find(({ _id }) => _id === id) ?? [])
  const all = onTop.length ? [...new Set([...onTop, ...sorted])] : sorted
  return { found: all.slice((page - 1) * pageSize, page * pageSize), count: all.length }
}
