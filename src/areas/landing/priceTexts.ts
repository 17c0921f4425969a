import type { ShownProduct } from '@/both/contract/landing'
import { amountOf } from '@/both/products'
import { intervalText } from '@/areas/prices'
import { formatAmount } from '@/core/helpers/money'
import { t } from '@/i18n'

type Rhythm = Pick<ShownProduct, 'frecuency'>

export const isAddon = ({ frecuency }: Rhythm) => Number(frecuency) === -1

/** Formats the interval of a payment: "Cada mes", "Cada 3 meses". */
export const periodText = (product: Rhythm) =>
  isAddon(product) ? t('landingpage.ONLYONE') : `${t('landingpage.FOR')} ${intervalText(product.frecuency)}`

/** Formats a price. Text that is not a number is shown as typed. */
export const formatTypedPrice = (price: string | number, currency?: string) =>
  Number.isNaN(amountOf({ price })) ? String(price) : formatAmount(amountOf({ price }), currency)
