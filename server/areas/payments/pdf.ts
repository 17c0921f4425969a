import { formatDiacriticString } from '@/both/plainText'

const escape = (text: string) => text.replace(/[\\()]/g, sign => `\\${sign}`)

/** The characters that the built-in fonts have from code 0x80 on. A space stands for a code without a character. */
const BEYOND_LATIN = '€ ‚ƒ„…†‡ˆ‰Š‹Œ Ž  ‘’“”•–—˜™š›œ žŸ'
const WITHOUT_ACCENT: Record<string, string> = { ł: 'l', Ł: 'L', đ: 'd', Đ: 'D', ı: 'i' }

/** The built-in fonts only have the letters of Western Europe. Other letters lose their accents, or become "?". */
const inFont = (text: string) =>
  text.normalize('NFC').replace(/[\u0100-\u{10FFFF}]/gu, sign => {
    const at = BEYOND_LATIN.indexOf(sign)
    if (at >= 0) return String.fromCharCode(0x80 + at)
    const plain = WITHOUT_ACCENT[sign] ?? formatDiacriticString(sign)
    return plain <= '\xFF' ? plain : '?'
  })

/** Splits a text into lines of 60 characters, which fit the width of the page. */
const wrapLine = (line: string) => line.match(/.{1,60}(?:\s|$)|\S{1,60}/gu) ?? ['']

/** Returns a PDF file with one page of large text. */
export const pdfOf = (lines: string[]) => {
  const shown = lines.flatMap(wrapLine).map(line => `(${escape(inFont(line))}) Tj T*`)
  const drawing = `BT /F1 14 Tf 28 TL 72 760 Td ${shown.join(' ')} ET`
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>',
    `<</Length ${drawing.length}>>stream\n${drawing}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  ]
  let pdf = '%PDF-1.4\n'
  const places = objects.map((object, at) => {
    const place = pdf.length
    pdf += `${at + 1} 0 obj${object}endobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const end = `trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${pdf.length}\n%%EOF`
  return Buffer.from(
    `${pdf}xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}${end}`,
    'latin1',
  )
}
