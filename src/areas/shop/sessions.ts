import type { Addon } from '@/both/contract/products'
import { packOf } from '@/both/products'

/** How many sessions somebody gets who buys this. */
export const sessionsOf = (product: Pick<Addon, 'automations'>) =>
  Number.parseInt(String(packOf(product)?.sessions), 10) || 0
