import type { Addon, Plan } from '@/both/contract/products'

/** How many sessions somebody gets who buys this. */
export const sessionsOf = ({ automations = [] }: Pick<Plan | Addon, 'automations'>) => {
  const pack = automations.find(automation => automation.type === 'sessionsBonus')
  return Number.parseInt(String(pack?.sessions), 10) || 0
}
