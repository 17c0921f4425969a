/**
 * The fields that the forms of plans and add-ons share. `valuesOf` reads them from a stored product, and `contentIn`
 * converts them back for the server. `planForm.ts` adds the fields of plans.
 */
import type { Automation } from '@/both/contract/automations'
import type { Addon, Plan, ProductContent } from '@/both/contract/products'
import type { VoucherContent } from '@/both/contract/vouchers'
import { amountOf, voucherOfferOf } from '@/both/products'
import { currencyOf } from '@/both/receiptSums'
import { contentOf } from '@/both/sessionVouchers'
import { business } from '@/core/whoAmI'
import { t } from '@/i18n'
import { taxOf } from './taxes'

export interface ProductValues {
  name: string
  description: string
  /** The price as typed. */
  price: string
  taxStripeId: string
  visibleAllClients: boolean
  /** The automations, without the automation that gives the voucher. */
  automations: Automation[]
  voucher?: VoucherContent
}

/** Returns the automations, without the automation that gives the voucher. */
const automationsOf = ({ automations = [] }: Pick<Addon, 'automations'>) =>
  automations.filter(({ type }) => type !== 'sessionsBonus')

/** Formats a price as it would be typed: "49.90", "60". */
export const typedAmount = (amount: number) => (Number.isInteger(amount) ? String(amount) : amount.toFixed(2))

export const valuesOf = (product?: Plan | Addon): ProductValues => {
  const {
    name = '',
    description = '',
    price = '',
    visibleAllClients = false,
    automations = [],
  } = product ?? {}
  const voucher = voucherOfferOf({ automations })
  return {
    name,
    description,
    price: product ? typedAmount(amountOf({ price })) : '',
    taxStripeId: taxOf(product),
    visibleAllClients,
    automations: automationsOf({ automations }),
    voucher: voucher && contentOf(voucher),
  }
}

export const contentIn = (values: ProductValues): ProductContent => ({
  name: values.name.trim(),
  description: values.description.trim(),
  visibleAllClients: values.visibleAllClients,
  automations: [
    ...values.automations,
    ...(values.voucher ? [{ type: 'sessionsBonus' as const, ...values.voucher }] : []),
  ],
})

export const isPrice = (typed: string) => /^\d{1,6}(\.\d{0,2})?$/.test(typed) && Number(typed) > 0

export const faultsOf = ({ name, price }: ProductValues) => ({
  name: !name.trim() && t('modals.newaddon.NAMEMISSING'),
  price: !isPrice(price) && t('modals.newaddon.BADPRICE'),
})

export const ownCurrency = () => currencyOf(business.value)
