import type { Professional } from './contract/core'
import type { ReceiptLine } from './contract/payments'

/** What a business sells in; until it has chosen, in euros. */
export const currencyOf = (business?: Pick<Professional, 'preferences'>) =>
  business?.preferences?.payments?.currency ?? 'eur'

// Money is reckoned in cents: sums of decimal fractions would drift.
const centsOf = (amount: number | string) => Math.round(Number(amount) * 100)

type Line = Pick<ReceiptLine, 'quantity' | 'price' | 'tax'>

export const lineCents = ({ quantity, price }: Line) => Number(quantity) * centsOf(price)

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0)

const less = (cents: number, discount: string) => {
  const hundredths = Math.round(Number(discount) * 100)
  return Math.round((cents * (10_000 - hundredths)) / 10_000)
}
const totalCents = (products: readonly Line[], discount: string) =>
  less(sum(products.map(lineCents)), discount)
const subtotalCents = (products: readonly Line[], rate?: string) =>
  sum(products.map(line => Math.round(lineCents(line) / (1 + Number(rate || line.tax || 0) / 100))))

/** What the client pays: all lines, less the discount in per cent. */
export const receiptTotal = (products: readonly Line[], discount = '') => totalCents(products, discount) / 100

/** All lines before the discount, without the tax that their prices hold; one rate may stand for all. */
export const receiptSubtotal = (products: readonly Line[], rate?: string) =>
  subtotalCents(products, rate) / 100

/** What the total holds of tax: with the subtotal, less the discount, it makes the total. */
export const receiptTax = (products: readonly Line[], discount = '', rate?: string) =>
  (totalCents(products, discount) - less(subtotalCents(products, rate), discount)) / 100
