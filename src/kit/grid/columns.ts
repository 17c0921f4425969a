import type { SortValue } from '@/both/inOrder'
import { formatShortDay } from '@/core/helpers/dateTime'
import type { IconName } from '../icons'

export type CellValue = SortValue

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- the parts of the grid draw rows of every type
export type AnyRow = any

export interface Column<Row = AnyRow> {
  key: string
  title?: string
  /** What the column sorts by; also what it shows, unless `text` says otherwise. Default: the field named `key`. */
  value?: (row: Row) => CellValue
  text?: (row: Row) => string
  /** A titled column can be sorted, unless this is false. */
  sortable?: boolean
  /** Every column is searched, unless this is false. */
  searchable?: boolean
  /** Not shown, yet searched. */
  hidden?: boolean
  align?: 'left' | 'center' | 'right'
  /** Where a table does not fit, the rows have two sides, which begin with the name and the amount, and values go without labels. */
  side?: 'name' | 'left' | 'amount' | 'state' | 'right'
  /** There, too, its title stands before the value: nobody would know which date or amount it is. */
  labelled?: boolean
  /** Its text wraps, from this width on. Without one, each value keeps to one line. The first column always wraps. */
  width?: string
}

/** An action on one row: an icon button, or an entry of the row's menu. */
export interface RowAction {
  label: string
  /** The part of the icon's class after `icon-icon-`. */
  icon: IconName
  run: () => unknown
  inMenu?: boolean
  /** The button shows its label beside the icon. */
  labelled?: boolean
  critical?: boolean
  /** True, or why it cannot be done now. */
  disabled?: boolean | string
}

export interface GridTexts {
  search: string
  noResults: string
  all: string
  shown: (range: { start: number; end: number; total: number }) => string
}

export const cellValue = <Row>(column: Column<Row>, row: Row): CellValue =>
  column.value ? column.value(row) : (row as Record<string, CellValue>)[column.key]

export const cellText = <Row>(column: Column<Row>, row: Row) => {
  if (column.text) return column.text(row)
  const value = cellValue(column, row)
  return value instanceof Date ? formatShortDay(value) : String(value ?? '')
}

/** Of a list that keeps its order. */
export const unsorted = <Row>(columns: Column<Row>[]): Column<Row>[] =>
  columns.map(column => ({ ...column, sortable: false }))

export const widthOf = ({ width }: Column, at: number) => width ?? (at === 0 ? '12rem' : undefined)

export const isSortable = <Row>(column: Column<Row>) => column.sortable ?? Boolean(column.title)
