import type { Slots } from 'vue'
import type { AnyRow, Column, RowAction } from './columns'

/** What the table and the cards of a grid are drawn from. */
export interface RowList {
  label: string
  rows: readonly AnyRow[]
  columns: readonly Column[]
  slots: Slots
  idOf: (row: AnyRow) => string
  actionsOf?: (row: AnyRow) => readonly RowAction[]
  openRow?: (row: AnyRow) => unknown
  selectable: boolean
  isSelected: (id: string) => boolean
  select: (ids: readonly string[], selected: boolean) => void
}

/** A click on a row opens it, unless it met a control of its own or ended the marking of text. */
export const openByClick = (event: MouseEvent, { openRow }: RowList, row: AnyRow) => {
  const metControl = (event.target as Element).closest('a, button, input, label, select')
  if (!metControl && !getSelection()?.toString()) openRow?.(row)
}
