export type SortValue = string | number | boolean | Date | null | undefined
type SortKey = string | number

const sortKey = (value: SortValue): SortKey | undefined => {
  if (value === null || value === undefined || value === '') return undefined
  if (typeof value === 'string') return value
  const number = Number(value)
  return Number.isNaN(number) ? undefined : number
}

/** Sorts rows by a value. Rows without a value are last in both directions. */
export const sortRows = <Row>(
  rows: readonly Row[],
  valueOf: (row: Row) => SortValue,
  descending: boolean,
  language?: string,
) => {
  const { compare } = new Intl.Collator(language, { numeric: true, sensitivity: 'base' })
  const direction = descending ? -1 : 1
  const keyed = rows.map(row => ({ row, key: sortKey(valueOf(row)) }))
  const order = (one: SortKey, other: SortKey) =>
    typeof one === 'number' && typeof other === 'number' ? one - other : compare(String(one), String(other))
  return keyed
    .sort((one, other) => {
      if (one.key === undefined || other.key === undefined)
        return Number(one.key === undefined) - Number(other.key === undefined)
      return direction * order(one.key, other.key)
    })
    .map(({ row }) => row)
}
