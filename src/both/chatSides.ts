import type { Conversation } from './contract/chat'
import type { Person } from './methods/define'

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

/** What a client and somebody of the team write to each other is read by the two, and by the team's owner. */
export const readsChatWith = (
  { role, professional }: Pick<Person, 'role' | 'professional'>,
  memberId: string | undefined,
) => role === 'professional' || (!!professional && professional._id === memberId)

export const partnerSide = (side: Side) => PARTNERS[side]
