import { computed } from 'vue'
import { settings } from '@/core/settings'
import { currentLanguage } from '@/i18n'

export const currencySymbol = (currency?: string) =>
  settings.currencies?.find(({ name }) => name === currency)?.symbol
export const ctsToEur = (cents: number) => cents / 100

/** Tells where a currency stands and how its decimals are written; whose sign it is comes from the settings. */
const written = computed(
  () => new Intl.NumberFormat(currentLanguage.value || 'es', { style: 'currency', currency: 'EUR' }),
)

/** An amount of money as the reader's language writes it: "1249,90 €" or "€1,249.90". */
export const formatAmount = (amount: number | string, currency?: string) => {
  const sign = currencySymbol(currency) ?? currency?.toUpperCase() ?? ''
  const parts = written.value.formatToParts(Number(amount))
  return parts
    .map(({ type, value }) => (type === 'currency' ? sign : value))
    .join('')
    .trim()
}

/** For amounts of the card provider. */
export const formatCents = (cents: number, currency?: string) => formatAmount(ctsToEur(cents), currency)
