import { writeAmount } from '@/both/amounts'
import type { Language } from '@/both/contract/core'
import { settings } from '../../settings'
import { inEachLanguage } from '../../texts'

/** Returns "49,90 €" or "€49.90". */
export const amountText = (cents: number, currency: string, language: Language) => {
  const symbol = settings.currencies.find(({ name }) => name === currency)?.symbol ?? currency
  return writeAmount(cents / 100, symbol, language).replace(/\s/g, ' ')
}

/** Returns an amount for a text in each language, with a space that keeps "49,90 €" on one line. */
export const amountInText = (cents: number, currency: string) =>
  inEachLanguage(language => amountText(cents, currency, language).replace(' ', '\xA0'))
