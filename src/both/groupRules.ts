import type { CommunityGroup } from './contract/community'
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
export const programsOf = ({ program }: { program?: Programs }) => {
  if (!program) return []
  return Array.isArray(program) ? program : [program]
}
