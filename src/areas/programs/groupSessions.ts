import { mayBringSessions } from '@/areas/tasks'
import { whileAtHand } from '@/core/connection'
import { isRole } from '@/core/whoAmI'

const countMembers = (groupId: string) =>
  whileAtHand('communityCounterClients', [null, null, groupId], group => group.count('communityCounterTags'))

/** Asks before a program brings sessions to the members of groups, of whom a collaborator reaches the own clients. */
export const mayGiveToGroups = async (programId: string, groupIds: readonly string[]) => {
  const counts = isRole('professional') ? await Promise.all(groupIds.map(countMembers)) : undefined
  return mayBringSessions(
    [programId],
    counts?.reduce((sum, count) => sum + count, 0),
  )
}
