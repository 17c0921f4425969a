import { computed } from 'vue'
import { currentLanguage } from '@/i18n'
import { sortRows } from '@/both/sortRows'
import { plainText } from '@/both/plainText'
import { cellText, cellValue, type Column } from './columns'
import type { Sort } from './sorting'

interface RowSources<Row> {
  rows: () => readonly Row[]
  columns: () => readonly Column<Row>[]
  search: () => string
  sort: () => Sort | undefined
}

/**
 * Returns the rows that contain all searched words, in any order. The rows are sorted. Call `prepareSearch` when the
 * search field gets the focus: it builds the texts to search, so that the search is already fast for the first letter.
 */
export const useFoundRows = <Row>({ rows, columns, search, sort }: RowSources<Row>) => {
  const sorted = computed(() => {
    const by = sort()
    const column = by && columns().find(({ key }) => key === by.key)
    if (!column) return rows()
    return sortRows(rows(), row => cellValue(column, row), by.descending, currentLanguage.value || undefined)
  })

  // The text of each row is built once, and not for each letter that the user types.
  const texts = computed(() => {
    const searched = columns().filter(({ searchable }) => searchable !== false)
    return new Map(
      rows().map(row => [row, plainText(searched.map(column => cellText(column, row)).join('\n'))]),
    )
  })

  const foundRows = computed(() => {
    const words = plainText(search()).split(/\s+/).filter(Boolean)
    if (!words.length) return sorted.value
    return sorted.value.filter(row => words.every(word => texts.value.get(row)!.includes(word)))
  })
  return { foundRows, prepareSearch: () => void texts.value }
}
