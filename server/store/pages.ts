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

/** "Bono 7" is meant as it stands; where nothing holds it, each word may stand anywhere. */
function search<Row>(rows: readonly Row[], typed: string, text: List<Row>['text']) {
  const wanted = plainText(typed.trim())
  if (!wanted) return rows
  const known = rows.map(row => ({ row, plain: plainText(text(row)) }))
  const whole = known.filter(({ plain }) => plain.includes(wanted))
  const words = wanted.split(/\s+/)
  const found = whole.length ? whole : known.filter(({ plain }) => words.every(word => plain.includes(word)))
  return found.map(({ row }) => row)
}

/** One page of the rows that somebody may see, and how many are found on all. */
export function pageOf<Row extends { readonly _id: string }>(
  rows: readonly Row[],
  { page, pageSize, sort, search: typed = '', latest = [] }: PageWanted,
  { text, columns, matches }: List<Row>,
) {
  const found = search(matches ? rows.filter(matches) : rows, typed, text)
  const sorted = sort ? inOrder(found, valueIn(sort.key, columns), sort.descending, 'es') : found
  const onTop = latest.flatMap(id => rows.find(({ _id }) => _id === id) ?? [])
  const all = onTop.length ? [...new Set([...onTop, ...sorted])] : sorted
  return { found: all.slice((page - 1) * pageSize, page * pageSize), count: all.length }
}
