import type { CommunityGroup, GroupProgram } from './contract/community'
import type { Role } from './contract/core'

/**
 * The roles that may publish in a group, besides the owner of the team. The keys are the values of the stored setting
 * `contentOwner`.
 */
const PUBLISHERS: Record<string, readonly Role[]> = {
  professional: [],
  cols: ['collaborator'],
  clients: ['client'],
  all: ['collaborator', 'client'],
}

export const mayPublish = (role: Role | undefined, { permissions }: Pick<CommunityGroup, 'permissions'>) =>
  role === 'professional' || (!!role && !!PUBLISHERS[permissions?.contentOwner ?? '']?.includes(role))

/** Whether a user may edit a group. The owner of the team may edit all groups, collaborators only their own groups. */
export const mayEdit = (
  role: Role | undefined,
  professionalId: string | undefined,
  { collaboratorId }: Pick<CommunityGroup, 'collaboratorId'>,
) =>
  role === 'professional' ||
  (role === 'collaborator' && !!collaboratorId?.some(trainer => trainer === professionalId))

/** The reactions, in the order in which they are shown. */
export const REACTIONS = {
  love: '❤️',
  positive: '👍',
  negative: '👎',
  happy: '😊',
  funny: '😆',
  sad: '😭',
} as const
export type Reaction = keyof typeof REACTIONS
export const REACTION_KINDS = Object.keys(REACTIONS) as Reaction[]

type Programs = CommunityGroup['program']
/** Returns the programs of a group. Older groups have a single program instead of a list. */
export const programsOf = ({ program }: { program?: Programs }): readonly GroupProgram[] => {
  if (!program) return []
  return Array.isArray(program) ? program : [program]
}

/** Returns the programs that the members of the group may open. */
export const openPrograms = (group: Pick<CommunityGroup, 'program' | 'viewPrograms'>) =>
  programsOf(group).filter(({ viewProgram }) => group.viewPrograms || viewProgram)

/** Returns the first day of a group's program. Old programs have a `Date` instead, which `dayOf` converts to a day. */
export const firstDayOf = (
  { startDate }: Pick<GroupProgram, 'startDate'>,
  dayOf: (moment: Date) => string,
) => (typeof startDate === 'string' ? startDate.slice(0, 10) : dayOf(startDate))
