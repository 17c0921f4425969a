/** Without this character at the start of a file, spreadsheet programs show accented letters wrongly. */
const BYTE_ORDER_MARK = '\uFEFF'

export const downloadCsv = (name: string, text: string) => {
  const content = text.startsWith(BYTE_ORDER_MARK) ? text : BYTE_ORDER_MARK + text
  const address = URL.createObjectURL(new Blob([content], { type: 'text/csv;charset=utf-8' }))
  const link = Object.assign(document.createElement('a'), { href: address, download: name })
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}
