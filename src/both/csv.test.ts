import { expect, it } from 'vitest'
import { toCsv } from './csv'

const cellOf = (value: string | number | null | undefined) =>
  toCsv([{ value }], [{ title: 'x', value: row => row.value }]).slice('x\r\n'.length, -'\r\n'.length)

it.each([
  ['a plain text', 'Núria', 'Núria'],
  ['a missing value', undefined, ''],
  ['dashes for an empty value', '--', '--'],
  ['a separator', 'one; two', '"one; two"'],
  ['quotes', 'the "best" plan', '"the ""best"" plan"'],
  ['a line break', 'one\ntwo', '"one\ntwo"'],
  ['a number', -12.5, '-12,5'],
  ['a formula', '=HYPERLINK("http://x";"y")', `"'=HYPERLINK(""http://x"";""y"")"`],
  ['a formula that starts like a number', '-1+cmd|calc', "'-1+cmd|calc"],
  ['a function that starts like an email address', '@SUM(A1)', "'@SUM(A1)"],
  ['a phone number', '+34 612 345 678', '+34 612 345 678'],
])('writes %s in a form that spreadsheet programs read correctly', (_, value, expected) => {
  expect(cellOf(value)).toBe(expected)
})

it('writes a line with the titles, and a line for each row', () => {
  const columns = [
    { title: 'Nombre', value: (row: { name: string }) => row.name },
    { title: '=Id', value: () => 7 },
  ]
  expect(toCsv([{ name: 'Ana' }, { name: 'Zoë' }], columns)).toBe("Nombre;'=Id\r\nAna;7\r\nZoë;7\r\n")
})
