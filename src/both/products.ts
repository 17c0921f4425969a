import type { Addon, Plan } from './contract/products'
import { daysAfter } from './days'
import { NO_TAX_NAME } from './defaultWords'
import { storedNumber } from './storedNumber'

/** The tax that is stored for products without tax. */
export const NO_TAX = { id: 'exento', name: NO_TAX_NAME.es } as const

/** Returns the id of a stored tax. Some old products contain the name of the tax instead of its id. */
export const taxIdOf = (stored: string) => (stored === NO_TAX.name ? NO_TAX.id : stored)

/** Returns the price of a product as a number, or NaN if it is invalid. Some prices are stored as text. */
export const amountOf = ({ price }: { price: string | number }) => storedNumber(price) ?? Number.NaN

/** Returns the automation that gives a voucher to the buyers of a product. A product includes one voucher at most. */
export const voucherOfferOf = ({ automations = [] }: Pick<Addon, 'automations'>) =>
  automations.find(automation => automation.type === 'sessionsBonus')

type Sold = Pick<Addon, 'automations'> & Partial<Pick<Plan, 'trialPeriod'>>
/**
 * Whether the voucher of a product expires before the first payment. Buyers get the voucher with this payment, after
 * the trial.
 */
export const hasEndedVoucher = (product: Sold, today: string) => {
  const end = voucherOfferOf(product)?.expirationDate
  return !!end && end <= daysAfter(today, product.trialPeriod || 0)
}
