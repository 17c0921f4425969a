import { writeAmount } from '@/both/amounts'
import { settings } from '@/core/settings'
import { currentLanguage } from '@/i18n'

export const currencySymbol = (currency?: string) =>
  settings.currencies?.find(({ name }) => name === currency)?.symbol
export const ctsToEur = (cents: number) => cents / 100

/** An amount of money in the format of the user's language: "1249,90 €" or "€1,249.90". */
export const formatAmount = (amount: number | string, currency?: string) => {
  const sign = currencySymbol(currency) ?? currency?.toUpperCase() ?? ''
  return writeAmount(Number(amount), sign, currentLanguage.value || 'es')
}

/** Like `formatAmount`, for an amount in cents, as the card provider sends it. */
export const formatCents = (cents: number, currency?: string) => formatAmount(ctsToEur(cents), currency)
