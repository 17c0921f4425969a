import type { Refusal } from '@/both/messages'

/** Methods that a test makes fail. Outside test mode there never are any. */
const refused = new Map<string, { reason: string; times: number }>()

export const refuseNext = (method: string, reason: string, times: number) => {
  if (times > 0) refused.set(method, { reason, times })
  else refused.delete(method)
}

/** Each refusal that is asked for uses up one of its times. */
export const refusalFor = (method: string): Refusal | undefined => {
  const refusal = refused.get(method)
  if (!refusal) return undefined
  refuseNext(method, refusal.reason, refusal.times - 1)
  return { code: 'refused', reason: refusal.reason }
}
