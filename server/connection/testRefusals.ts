import type { Refusal } from '@/both/messages'

/** Methods that a test makes fail. Always empty outside test mode. */
const plannedRefusals = new Map<string, { reason: string; times: number }>()

export const refuseNextCalls = (method: string, reason: string, times: number) => {
  if (times > 0) plannedRefusals.set(method, { reason, times })
  else plannedRefusals.delete(method)
}

/**
 * Returns the error with which a test wants this call to fail. Every call of a method counts, until `times` is used up.
 */
export const takePlannedRefusal = (method: string): Refusal | undefined => {
  const refusal = plannedRefusals.get(method)
  if (!refusal) return undefined
  refuseNextCalls(method, refusal.reason, refusal.times - 1)
  return { code: 'refused', reason: refusal.reason }
}
