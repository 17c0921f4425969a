import { writeAmount } from '@/both/amounts'
import type { Language } from '@/both/contract/core'
import { settings } from '../../settings'

/**
 * Returns "49,90 €" or "€49.90". Default language: Spanish, as on the pages that replace those of the card provider.
 */
export const amountText = (cents: number, currency: string, language: Language = 'es') => {
  const symbol = settings.currencies.find(({ name }) => name === currency)?.symbol ?? currency
  return writeAmount(cents / 100, symbol, language).replace(/\s/g, ' ')
}
