import type { Addon } from '@/both/contract/products'
import { voucherOfferOf } from '@/both/products'

/** Returns how many sessions are included in a product. */
export const sessionCountOf = (product: Pick<Addon, 'automations'>) =>
  Number.parseInt(String(voucherOfferOf(product)?.sessions), 10) || 0
