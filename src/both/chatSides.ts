import type { Conversation } from './contract/chat'

const PARTNERS = {
  client: 'professional',
  professional: 'client',
  manager: 'collaborator',
  collaborator: 'manager',
} as const
/** Where somebody stands in a conversation, which has fields for each side: `clientId`, `clientRead` … */
export type Side = keyof typeof PARTNERS

export const sideOf = (conversation: Conversation, personId: string | undefined) =>
  (Object.keys(PARTNERS) as Side[]).find(side => personId && conversation[`${side}Id`] === personId)

export const partnerSide = (side: Side) => PARTNERS[side]
