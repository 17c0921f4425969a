import type { CommunityGroup, GroupContent } from '@/both/contract/community'
import { isSame } from '@/both/edits'
import { tagsOf } from '@/areas/sharing'

/** The values of the forms for a group. */
export interface GroupValues {
  name: string
  description: string
  imgId?: string
  /** "all" for all clients, or the ids of tags for the clients with these tags. */
  tags: 'all' | string[]
  tagsLogic: 'or' | 'and'
  collaboratorId: string[]
  permissions: { contentOwner?: ContentOwner; clientPublications: boolean }
  viewPrograms: boolean
}
export type ContentOwner = 'professional' | 'cols' | 'clients' | 'all'
export type GroupErrors = Partial<Record<keyof GroupValues, string | false>>

export const NEW_GROUP: GroupValues = {
  name: '',
  description: '',
  tags: 'all',
  tagsLogic: 'or',
  collaboratorId: [],
  permissions: { clientPublications: true },
  viewPrograms: false,
}

export const valuesOf = (group: CommunityGroup): GroupValues => ({
  name: group.name,
  description: group.description ?? '',
  imgId: group.imgId || undefined,
  tags: group.tags === 'all' ? 'all' : tagsOf(group).map(({ _id }) => _id),
  tagsLogic: group.tagsLogic === 'or' ? 'or' : 'and',
  collaboratorId: [...(group.collaboratorId ?? [])],
  permissions: {
    contentOwner: group.permissions?.contentOwner,
    clientPublications: !!group.permissions?.clientPublications,
  },
  viewPrograms: !!group.viewPrograms,
})

/**
 * Returns the changed fields as they were when the user began to edit, in the format of the stored group. The server
 * uses them to detect conflicts with changes by other users.
 */
export const storedStartValues = (group: CommunityGroup, changes: object, start: GroupValues) => {
  const shown = valuesOf(group)
  const fields = Object.keys(changes) as (keyof GroupContent & keyof GroupValues)[]
  return Object.fromEntries(
    fields.flatMap(field => {
      const value = isSame(start[field], shown[field]) ? group[field] : start[field]
      return value === undefined || value === null ? [] : [[field, value]]
    }),
  )
}
