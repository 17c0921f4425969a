import type { Professional } from './contract/core'
import type { ReceiptLine } from './contract/payments'

/** Returns the currency of a business. Default: euros. */
export const currencyOf = (business?: Pick<Professional, 'preferences'>) =>
  business?.preferences?.payments?.currency ?? 'eur'

// Amounts are calculated in cents, because sums of decimal fractions are not exact.
const centsOf = (amount: number | string) => Math.round(Number(amount) * 100)

type Line = Pick<ReceiptLine, 'quantity' | 'price' | 'tax'>

export const lineCents = ({ quantity, price }: Line) => Number(quantity) * centsOf(price)

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0)

const withDiscount = (cents: number, discount: string) => {
  const hundredths = Math.round(Number(discount) * 100)
  return Math.round((cents * (10_000 - hundredths)) / 10_000)
}
const totalCents = (products: readonly Line[], discount: string) =>
  withDiscount(sum(products.map(lineCents)), discount)
const subtotalCents = (products: readonly Line[], rate?: string) =>
  sum(products.map(line => Math.round(lineCents(line) / (1 + Number(rate || line.tax || 0) / 100))))

/** Returns the amount to pay. The discount is in percent. */
export const receiptTotal = (products: readonly Line[], discount = '') => totalCents(products, discount) / 100

/**
 * Returns the sum without tax and before the discount. Prices include tax. `rate` (in percent) replaces the tax rates
 * of all lines.
 */
export const receiptSubtotal = (products: readonly Line[], rate?: string) =>
  subtotalCents(products, rate) / 100

/** Returns the tax that the total includes. */
export const receiptTax = (products: readonly Line[], discount = '', rate?: string) =>
  (totalCents(products, discount) - withDiscount(subtotalCents(products, rate), discount)) / 100
