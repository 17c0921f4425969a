import { expect, it } from 'vitest'
import { toCsv } from './csv'

const cellOf = (value: string | number | null | undefined) =>
  toCsv([{ value }], [{ title: 'x', value: row => row.value }]).slice('x\r\n'.length, -'\r\n'.length)

it.each([
  ['plain', 'Núria', 'Núria'],
  ['missing', undefined, ''],
  ['what stands for nothing', '--', '--'],
  ['a separator', 'one; two', '"one; two"'],
  ['quotes', 'the "best" plan', '"the ""best"" plan"'],
  ['a line break', 'one\ntwo', '"one\ntwo"'],
  ['a number', -12.5, '-12,5'],
  ['a formula', '=HYPERLINK("http://x";"y")', `"'=HYPERLINK(""http://x"";""y"")"`],
  ['a formula that begins like a number', '-1+cmd|calc', "'-1+cmd|calc"],
  ['an e-mail that begins like a function', '@SUM(A1)', "'@SUM(A1)"],
  ['a phone number', '+34 612 345 678', '+34 612 345 678'],
])('writes %s so that a spreadsheet reads it back', (_, value, expected) => {
  expect(cellOf(value)).toBe(expected)
})

it('writes one line for the titles and one for each row', () => {
  const columns = [
    { title: 'Nombre', value: (row: { name: string }) => row.name },
    { title: '=Id', value: () => 7 },
  ]
  expect(toCsv([{ name: 'Ana' }, { name: 'Zoë' }], columns)).toBe("Nombre;'=Id\r\nAna;7\r\nZoë;7\r\n")
})
