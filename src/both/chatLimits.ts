import type { Client } from './contract/clients'
import type { Professional } from './contract/core'

type OwnLimits = Client['subscriptionData']['configChat']

const teamLimits = (owner: Professional | undefined) => owner?.preferences?.chat?.preferencesLimitChat

/**
 * Whether the team limits how many messages clients can send. Only the stored text 'true' switches the limit on, not
 * the boolean.
 */
export const limitsChat = (owner: Professional | undefined) => teamLimits(owner)?.limitChat === 'true'

/**
 * Returns how many messages a client can send in a month (`numLimitChat`, -1 for no limit), and how many are left in
 * this month (`msgPendingSend`). `own` are the client's own limits, which replace those of the team.
 */
export const chatLimitsOf = (
  own: OwnLimits,
  owner: Professional | undefined,
): { numLimitChat: number; msgPendingSend: number } => {
  if (own) return own
  if (!limitsChat(owner)) return { numLimitChat: -1, msgPendingSend: 0 }
  const limit = Number(teamLimits(owner)!.limitNumChat)
  return { numLimitChat: limit, msgPendingSend: limit }
}

/**
 * Returns a client's chat limits after the monthly limit was changed to `limit`. This month, the client can still send
 * `limit` messages minus the messages that were already sent.
 */
export const applyChatLimit = (
  limit: number,
  { numLimitChat = -1, msgPendingSend = 0 }: Partial<NonNullable<OwnLimits>> = {},
) => {
  const sent = numLimitChat < 0 ? 0 : numLimitChat - msgPendingSend
  return { numLimitChat: limit, msgPendingSend: Math.max(0, limit - sent) }
}

/** Returns how many messages the client can still send this month. Undefined without a limit. */
export const messagesLeftOf = (own: OwnLimits, owner: Professional | undefined) => {
  const { numLimitChat, msgPendingSend } = chatLimitsOf(own, owner)
  return numLimitChat < 0 || msgPendingSend < 0 ? undefined : msgPendingSend
}

export const hasNoMessagesLeft = (own: OwnLimits, owner: Professional | undefined) => {
  const { numLimitChat, msgPendingSend } = chatLimitsOf(own, owner)
  if (numLimitChat < 0) return false
  return msgPendingSend === 0 || (msgPendingSend < 0 && limitsChat(owner))
}

/**
 * Whether a client and a team member can chat. Assigned collaborators always can. The owner can, unless the setting
 * `withAll` is "no" and the client has a collaborator.
 */
export const mayWriteTo = (
  { subscriptionData: { collaboratorId, professionalId } }: Client,
  owner: Professional | undefined,
  memberId: string,
) =>
  !!collaboratorId?.includes(memberId) ||
  (memberId === professionalId && (owner?.preferences?.chat?.withAll !== 'no' || !collaboratorId?.length))
