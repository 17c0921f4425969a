import type { FunctionalComponent, Slot } from 'vue'
import { cellText, type AnyRow, type Column } from './columns'

interface Props {
  column: Column
  row: AnyRow
  draw?: Slot
}

/** A component of its own, so that only the cells of a changed row are drawn anew. */
export const GridCell: FunctionalComponent<Props> = ({ column, row, draw }) => {
  const text = cellText(column, row)
  return draw ? draw({ row, text }) : text
}
GridCell.props = ['column', 'row', 'draw']
