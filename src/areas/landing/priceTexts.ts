import type { ShownProduct } from '@/both/contract/landing'
import { amountOf } from '@/both/products'
import { monthsText } from '@/areas/prices'
import { formatAmount } from '@/core/helpers/money'
import { t } from '@/i18n'

type Rhythm = Pick<ShownProduct, 'frecuency'>

export const isAddon = ({ frecuency }: Rhythm) => Number(frecuency) === -1

/** "Por 3 meses" */
export const periodText = (product: Rhythm) =>
  isAddon(product) ? t('landingpage.ONLYONE') : `${t('landingpage.FOR')} ${monthsText(product.frecuency)}`

/** "Quiero 3 meses" */
export const wantText = (product: Rhythm) =>
  isAddon(product) ? t('landingpage.IWANT') : `${t('landingpage.WANT')} ${monthsText(product.frecuency)}`

/** What is no number stands there as it was typed. */
export const typedPrice = (price: string | number, currency?: string) =>
  Number.isNaN(amountOf({ price })) ? String(price) : formatAmount(amountOf({ price }), currency)
