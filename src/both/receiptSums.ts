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

/** What the client pays: all lines, less the discount in per cent. */
export const receiptTotal = (products: readonly Line[], discount = '') => {
  const whole = sum(products.map(lineCents))
  const hundredths = Math.round(Number(discount) * 100)
  return (whole - Math.round((whole * hundredths) / 10_000)) / 100
}

/** All lines before the discount, without the tax that their prices hold; one rate may stand for all. */
export const receiptSubtotal = (products: readonly Line[], rate?: string) =>
  sum(products.map(line => Math.round(lineCents(line) / (1 + Number(rate || line.tax || 0) / 100)))) / 100
