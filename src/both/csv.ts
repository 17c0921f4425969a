interface CsvColumn<Row> {
  title: string
  value: (row: Row) => string | number | null | undefined
}

/** Spanish spreadsheet programs expect semicolons between columns, because numbers contain commas. */
const SEPARATOR = ';'
const MUST_BE_QUOTED = /[";\r\n]/

/** Spreadsheet programs run a text as a formula if it begins with one of these characters. */
const RUNS_AS_FORMULA = /^[=+\-@\t\r]/
/** Texts that begin like a formula, but are not formulas: numbers, phone numbers, and dashes for empty values. */
const NO_FORMULA = /^([+-][\d ]+([.,]\d+)?|-+)$/

const escapeFormula = (text: string) =>
  RUNS_AS_FORMULA.test(text) && !NO_FORMULA.test(text) ? `'${text}` : text

const cell = (value: string | number | null | undefined) => {
  if (typeof value === 'number') return String(value).replace('.', ',')
  const text = escapeFormula(value ?? '')
  return MUST_BE_QUOTED.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

export const toCsv = <Row>(rows: readonly Row[], columns: readonly CsvColumn<Row>[]) =>
  [columns.map(({ title }) => title), ...rows.map(row => columns.map(({ value }) => value(row)))]
    .map(cells => `${cells.map(cell).join(SEPARATOR)}\r\n`)
    .join('')
