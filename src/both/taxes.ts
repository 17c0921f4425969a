/** The usual sales tax of each country: its local name, and the rate in percent. */
const USUAL: { [countryCode: string]: [name: string, percentage: number] | undefined } = {
  ar: ['IVA', 21],
  at: ['USt.', 20],
  be: ['TVA', 21],
  ch: ['MwSt.', 8.1],
  cl: ['IVA', 19],
  co: ['IVA', 19],
  de: ['USt.', 19],
  es: ['IVA', 21],
  fr: ['TVA', 20],
  gb: ['VAT', 20],
  ie: ['VAT', 23],
  it: ['IVA', 22],
  mx: ['IVA', 16],
  nl: ['BTW', 21],
  pe: ['IGV', 18],
  pt: ['IVA', 23],
  uy: ['IVA', 22],
}

/** Returns the usual sales tax of a country, or undefined if it is unknown or differs between regions. */
export const usualTax = (countryCode?: string) => {
  const [tax, percentage] = USUAL[countryCode?.toLowerCase() || 'es'] ?? []
  return tax && percentage ? { name: `${tax} ${percentage}%`, percentage } : undefined
}
