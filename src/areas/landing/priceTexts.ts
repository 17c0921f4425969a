import type { ShownProduct } from '@/both/contract/landing'
import { amountOf } from '@/both/products'
import { rhythmText } from '@/areas/prices'
import { formatAmount } from '@/core/helpers/money'
import { t } from '@/i18n'

type Rhythm = Pick<ShownProduct, 'frecuency'>

export const isAddon = ({ frecuency }: Rhythm) => Number(frecuency) === -1

/** "Cada mes", "Cada 3 meses": a plan goes on until it is cancelled. */
export const periodText = (product: Rhythm) =>
  isAddon(product) ? t('landingpage.ONLYONE') : `${t('landingpage.FOR')} ${rhythmText(product.frecuency)}`

/** What is no number stands there as it was typed. */
export const typedPrice = (price: string | number, currency?: string) =>
  Number.isNaN(amountOf({ price })) ? String(price) : formatAmount(amountOf({ price }), currency)
