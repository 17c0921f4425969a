import { computed } from 'vue'
import type { PriceColumn, ShownProduct } from '@/both/contract/landing'
import { addonAsShown, planAsShown } from '@/both/landing'
import { hasEndedVoucher } from '@/both/products'
import { Addons, SubscriptionPlans } from '@/collections'
import { subscribe } from '@/core/connection'
import { today } from '@/core/helpers/days'
import { productPrice, intervalText } from '@/areas/prices'
import { t } from '@/i18n'
import type { Option } from '@/kit/inputs/options'
import { isAddon } from './priceTexts'

/** Returns an option such as "Online -- 49,00 € cada mes". */
const optionOf = (product: ShownProduct & { currency?: string }): Option<string> => {
  const rhythm = isAddon(product)
    ? t('landingpage.PUNTUAL')
    : `${t('landingpage.EACH')} ${intervalText(product.frecuency)}`
  const price = productPrice({ ...product, currency: product.currency ?? '' })
  return { value: product.id, label: `${product.name} -- ${price} ${rhythm}` }
}

const optionGroup = (heading: string, products: readonly ShownProduct[]): Option<string>[] =>
  products.length
    ? [{ value: heading, label: `--- ${heading} ---`, disabled: true }, ...products.map(optionOf)]
    : []

export const productOptions = (products: readonly ShownProduct[]) => [
  ...optionGroup(
    t('landingpage.SUSPLANS'),
    products.filter(product => !isAddon(product)),
  ),
  ...optionGroup(t('landingpage.PUNTUALPAYS'), products.filter(isAddon)),
]

/** The plans and add-ons that the business sells now. */
export const useProducts = () => {
  const plans = subscribe('allActiveSubscriptionPlansForProfessional')
  const addons = subscribe('allActiveAddonsForProfessional')
  const products = computed(() => [
    ...plans.find(SubscriptionPlans).map(planAsShown),
    ...addons.find(Addons).map(addonAsShown),
  ])
  const areLoaded = computed(() => plans.ready && addons.ready)
  /** Whether the product of a column is no longer sold, or its voucher has ended. Visitors do not see such columns. */
  const isGone = ({ plan }: PriceColumn) => {
    const stored = [...plans.find(SubscriptionPlans), ...addons.find(Addons)]
    const product = stored.find(({ _id }) => _id === plan.id)
    return areLoaded.value && (!product || hasEndedVoucher(product, today()))
  }
  return { products, areLoaded, isGone }
}
