import type { Refusal } from '@/both/messages'

/** Methods that a test makes fail. Always empty outside test mode. */
const refused = new Map<string, { reason: string; times: number }>()

export const refuseNext = (method: string, reason: string, times: number) => {
  if (times > 0) refused.set(method, { reason, times })
  else refused.delete(method)
}

/**
 * Returns the error with which a test wants this call to fail. Every call of a method counts, until `times` is used up.
 */
export const refusalFor = (method: string): Refusal | undefined => {
  const refusal = refused.get(method)
  if (!refusal) return undefined
  refuseNext(method, refusal.reason, refusal.times - 1)
  return { code: 'refused', reason: refusal.reason }
}
