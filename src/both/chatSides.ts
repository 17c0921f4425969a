import type { Conversation } from './contract/chat'
import type { Person } from './methods/define'

const PARTNERS = {
  client: 'professional',
  professional: 'client',
  manager: 'collaborator',
  collaborator: 'manager',
} as const
/**
 * The role of a person in a conversation. The conversation has fields for each role, such as `clientId` and
 * `clientRead`.
 */
export type Side = keyof typeof PARTNERS

export const sideOf = (conversation: Conversation, personId: string | undefined) =>
  (Object.keys(PARTNERS) as Side[]).find(side => personId && conversation[`${side}Id`] === personId)

/** Whether a user can read the chat between a client and a team member. The member and the owner of the team can. */
export const readsChatWith = (
  { role, professional }: Pick<Person, 'role' | 'professional'>,
  memberId: string | undefined,
) => role === 'professional' || (!!professional && professional._id === memberId)

export const partnerSide = (side: Side) => PARTNERS[side]
