import { settings } from '../../settings'

/** "49,90 €", on the pages that stand in for the card provider's. */
export const amountText = (cents: number, currency: string) => {
  const symbol = settings.currencies.find(({ name }) => name === currency)?.symbol ?? currency
  return `${(cents / 100).toFixed(2).replace('.', ',')} ${symbol}`
}
