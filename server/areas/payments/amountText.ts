import { writeAmount } from '@/both/amounts'
import type { Language } from '@/both/contract/core'
import { settings } from '../../settings'

/** "49,90 €" or "€49.90". The pages that stand in for the card provider's speak Spanish. */
export const amountText = (cents: number, currency: string, language: Language = 'es') => {
  const symbol = settings.currencies.find(({ name }) => name === currency)?.symbol ?? currency
  return writeAmount(cents / 100, symbol, language).replace(/\s/g, ' ')
}
