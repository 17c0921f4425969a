import type { CommunityGroup, GroupProgram } from './contract/community'
import type { Role } from './contract/core'

/** Who may publish in a group, by what its owner has settled. */
const PUBLISHERS: Record<string, readonly Role[]> = {
  professional: [],
  cols: ['collaborator'],
  clients: ['client'],
  all: ['collaborator', 'client'],
}

export const mayPublish = (role: Role | undefined, { permissions }: Pick<CommunityGroup, 'permissions'>) =>
  role === 'professional' || (!!role && !!PUBLISHERS[permissions?.contentOwner ?? '']?.includes(role))

/** The owner changes every group, others those which they train. */
export const mayEdit = (
  role: Role | undefined,
  professionalId: string | undefined,
  { collaboratorId }: Pick<CommunityGroup, 'collaboratorId'>,
) =>
  role === 'professional' ||
  (role === 'collaborator' && !!collaboratorId?.some(trainer => trainer === professionalId))

/** The kinds of reaction in the order in which they are shown. */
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
/** The programs of a group; an older one holds a single one, without a list. */
export const programsOf = ({ program }: { program?: Programs }): readonly GroupProgram[] => {
  if (!program) return []
  return Array.isArray(program) ? program : [program]
}

/** The programs of a group that may be read day by day. */
export const openPrograms = (group: Pick<CommunityGroup, 'program' | 'viewPrograms'>) =>
  programsOf(group).filter(({ viewProgram }) => group.viewPrograms || viewProgram)

/** The first day of a group's program; older ones hold a moment. */
export const firstDayOf = (
  { startDate }: Pick<GroupProgram, 'startDate'>,
  dayOf: (moment: Date) => string,
) => (typeof startDate === 'string' ? startDate.slice(0, 10) : dayOf(startDate))
