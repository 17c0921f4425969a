import type { FunctionalComponent, Slot } from 'vue'
import { cellText, type AnyRow, type Column } from './columns'

interface Props {
  column: Column
  row: AnyRow
  draw?: Slot
}

/**
 * Draws a cell with its slot, or as text. This is a component, so that Vue only draws the cells of changed rows again.
 */
export const GridCell: FunctionalComponent<Props> = ({ column, row, draw }) => {
  const text = cellText(column, row)
  return draw ? draw({ row, text }) : text
}
GridCell.props = ['column', 'row', 'draw']
