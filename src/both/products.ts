import type { Addon, Plan } from './contract/products'
import { daysAfter } from './days'
import { storedNumber } from './storedNumber'

/** What is stored of a product that is sold without tax. */
export const NO_TAX = { id: 'exento', name: 'Actividad exenta del IVA' } as const

/** In some old products, the name stands in the place of the id. */
export const taxIdOf = (stored: string) => (stored === NO_TAX.name ? NO_TAX.id : stored)

/** What a product costs. */
export const amountOf = ({ price }: { price: string | number }) => storedNumber(price) ?? Number.NaN

/** The sessions that come with a product: one pack at most. */
export const packOf = ({ automations = [] }: Pick<Addon, 'automations'>) =>
  automations.find(automation => automation.type === 'sessionsBonus')

type Sold = Pick<Addon, 'automations'> & Partial<Pick<Plan, 'trialPeriod'>>
/** Whether it includes sessions that are over when they come: with the first payment, which a trial puts off. */
export const hasEndedPack = (product: Sold, today: string) => {
  const end = packOf(product)?.expirationDate
  return !!end && end <= daysAfter(today, product.trialPeriod || 0)
}
