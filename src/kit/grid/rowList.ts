import type { Slots } from 'vue'
import type { AnyRow, Column, RowAction } from './columns'

/** The data from which `GridTable` and `GridCards` draw their rows. */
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

/** Opens the row that was clicked. Ignores clicks on its buttons and links, and clicks that end a selection of text. */
export const openByClick = (event: MouseEvent, { openRow }: RowList, row: AnyRow) => {
  const clickedControl = (event.target as Element).closest('a, button, input, label, select')
  if (!clickedControl && !getSelection()?.toString()) openRow?.(row)
}
