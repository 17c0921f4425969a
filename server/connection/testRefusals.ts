import type { Refusal } from '@/both/messages'

/** The errors with which the next calls of a method fail, by the name of the method. Only tests add entries. */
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
