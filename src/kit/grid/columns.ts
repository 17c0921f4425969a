/** Describes the columns and row actions of a `DataGrid`. */
import type { SortValue } from '@/both/sortRows'
import { formatShortDay } from '@/core/helpers/dateTime'
import type { IconName } from '../icons'

export type CellValue = SortValue

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- the parts of the grid draw rows of every type
export type AnyRow = any

export interface Column<Row = AnyRow> {
  key: string
  title?: string
  /** The value to sort by, and to show unless there is a `text`. Default: the row's field named `key`. */
  value?: (row: Row) => CellValue
  text?: (row: Row) => string
  /** Default: true if the column has a title. */
  sortable?: boolean
  /** The first click on the title sorts from the highest to the lowest value. Default: false. */
  highestFirst?: boolean
  /** Whether the search looks at this column. Default: true. */
  searchable?: boolean
  /** The column is not shown, but can be searched. */
  hidden?: boolean
  align?: 'left' | 'center' | 'right'
  /**
   * The position on cards that have a left and a right part. `name` is the heading of the left part, and `amount` the
   * heading of the right part. If no column has a `side`, cards show all columns below each other.
   */
  side?: 'name' | 'left' | 'amount' | 'state' | 'right'
  /** Shows the title of the column before the value, on cards with a left and a right part. */
  labelled?: boolean
  /** The minimum width of the column. Text only wraps in the first column and in columns with a `width`. */
  width?: string
}

/** An action on one row, shown as an icon button or in the row's menu. */
export interface RowAction {
  label: string
  /** The part of the icon's class after `icon-icon-`. */
  icon: IconName
  run: () => unknown
  inMenu?: boolean
  /** Shows the label beside the icon. */
  labelled?: boolean
  critical?: boolean
  /** True, or a text that tells the user why the action is not possible. */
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

/** Turns off sorting for all columns. */
export const unsorted = <Row>(columns: Column<Row>[]): Column<Row>[] =>
  columns.map(column => ({ ...column, sortable: false }))

export const widthOf = ({ width }: Column, at: number) => width ?? (at === 0 ? '12rem' : undefined)

export const isSortable = <Row>(column: Column<Row>) => column.sortable ?? Boolean(column.title)
