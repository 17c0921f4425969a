import type { Addon } from '@/both/contract/products'
import { packOf } from '@/both/products'

/** Returns how many sessions are included in a product. */
export const sessionCountOf = (product: Pick<Addon, 'automations'>) =>
  Number.parseInt(String(packOf(product)?.sessions), 10) || 0
