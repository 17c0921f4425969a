import type { Client } from './contract/clients'
import type { Professional } from './contract/core'

/** The client's own chat limits, or the team's; -1 stands for no limit. */
export const chatLimitsOf = (
  own: Client['subscriptionData']['configChat'],
  owner: Professional | undefined,
): { numLimitChat: number; msgPendingSend: number } => {
  if (own) return own
  const team = owner?.preferences?.chat?.preferencesLimitChat
  // Stored as text: the boolean does not count.
  if (team?.limitChat !== 'true') return { numLimitChat: -1, msgPendingSend: 0 }
  const limit = Number(team.limitNumChat)
  return { numLimitChat: limit, msgPendingSend: limit }
}
