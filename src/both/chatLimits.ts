import type { Client } from './contract/clients'
import type { Professional } from './contract/core'

type OwnLimits = Client['subscriptionData']['configChat']

const teamLimits = (owner: Professional | undefined) => owner?.preferences?.chat?.preferencesLimitChat

/** Stored as text: the boolean does not count. */
export const limitsChat = (owner: Professional | undefined) => teamLimits(owner)?.limitChat === 'true'

/** The client's own chat limits, or the team's; -1 stands for no limit. */
export const chatLimitsOf = (
  own: OwnLimits,
  owner: Professional | undefined,
): { numLimitChat: number; msgPendingSend: number } => {
  if (own) return own
  if (!limitsChat(owner)) return { numLimitChat: -1, msgPendingSend: 0 }
  const limit = Number(teamLimits(owner)!.limitNumChat)
  return { numLimitChat: limit, msgPendingSend: limit }
}

/** Under another limit, what was sent this month stays sent. */
export const limitedTo = (
  limit: number,
  { numLimitChat = -1, msgPendingSend = 0 }: Partial<NonNullable<OwnLimits>> = {},
) => {
  const sent = numLimitChat < 0 ? 0 : numLimitChat - msgPendingSend
  return { numLimitChat: limit, msgPendingSend: Math.max(0, limit - sent) }
}

/** Whether a client has no message left this month. */
export const hasNoMessagesLeft = (own: OwnLimits, owner: Professional | undefined) => {
  const { numLimitChat, msgPendingSend } = chatLimitsOf(own, owner)
  if (numLimitChat < 0) return false
  return msgPendingSend === 0 || (msgPendingSend < 0 && limitsChat(owner))
}

/**
 * Whether a client and somebody of the team write to each other: whoever looks after the client, and the owner. An owner
 * who chats with the own clients alone still does with those whom nobody looks after yet.
 */
export const mayWriteTo = (
  { subscriptionData: { collaboratorId, professionalId } }: Client,
  owner: Professional | undefined,
  memberId: string,
) =>
  !!collaboratorId?.includes(memberId) ||
  (memberId === professionalId && (owner?.preferences?.chat?.withAll !== 'no' || !collaboratorId?.length))
