import type { Refusal } from '@/both/messages'

/** By the name of a method: the error for its next calls. Only tests add entries. */
const plannedRefusals = new Map<string, { reason: string; times: number }>()

export const refuseNextCalls = (method: string, reason: string, times: number) => {
  if (times > 0) plannedRefusals.set(method, { reason, times })
  else plannedRefusals.delete(method)
}

/**
 * Returns the error that a test has planned for this method, and reduces the number of calls that still have to fail.
 */
export const takePlannedRefusal = (method: string): Refusal | undefined => {
  const refusal = plannedRefusals.get(method)
  if (!refusal) return undefined
  refuseNextCalls(method, refusal.reason, refusal.times - 1)
  return { code: 'refused', reason: refusal.reason }
}
