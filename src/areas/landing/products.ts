import { computed } from 'vue'
import type { PriceColumn, ShownProduct } from '@/both/contract/landing'
import type { Addon, Plan } from '@/both/contract/products'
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

const isOnSale = (product: Plan | Addon) => !hasEndedVoucher(product, today())

/** The plans and add-ons that the business sells now. */
export const useProducts = () => {
  const plans = subscribe('allActiveSubscriptionPlansForProfessional')
  const addons = subscribe('allActiveAddonsForProfessional')
  const products = computed(() => [
    ...plans.find(SubscriptionPlans).filter(isOnSale).map(planAsShown),
    ...addons.find(Addons).filter(isOnSale).map(addonAsShown),
  ])
  const areLoaded = computed(() => plans.ready && addons.ready)
  /** Whether the product of a column is no longer sold. Visitors do not see such columns. */
  const isGone = ({ plan }: PriceColumn) =>
    areLoaded.value && !products.value.some(({ id }) => id === plan.id)
  return { products, areLoaded, isGone }
}
