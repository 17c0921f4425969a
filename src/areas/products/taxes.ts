import type { Addon, Plan } from '@/both/contract/products'
import { NO_TAX, taxIdOf } from '@/both/products'
import { translateStoredWord } from '@/core/helpers/lang'
import { business } from '@/core/whoAmI'

/** The taxes of the payment account, with the default tax first, and "no tax". */
const ownTaxes = () => [
  ...(business.value?.paymentsData?.stripeTax ?? []).map(tax => ({
    value: tax.stripe_taxRate,
    label: tax.name,
  })),
  { value: NO_TAX.id as string, label: translateStoredWord(NO_TAX.name) },
]

type Taxed = Pick<Plan | Addon, 'taxName' | 'taxStripeId'>

/**
 * Returns the taxes to choose from. Includes the tax of the product, even if the payment account no longer has this
 * tax.
 */
export const taxesFor = ({ taxStripeId, taxName }: Taxed = {}) => {
  const taxes = ownTaxes()
  const value = taxStripeId && taxIdOf(taxStripeId)
  const isKnown = !value || taxes.some(tax => tax.value === value)
  return isKnown ? taxes : [...taxes, { value, label: taxName ?? value }]
}
export const taxOf = ({ taxStripeId }: Taxed = {}) =>
  taxStripeId ? taxIdOf(taxStripeId) : ownTaxes()[0]!.value

export const isTaxEditable = () => !!business.value?.preferences?.payments?.modifyTax
