import { mayBringSessions } from '@/areas/tasks'
import { withSubscription } from '@/core/connection'

const countMembers = (groupId: string) =>
  withSubscription('communityCounterClients', [null, null, groupId], group =>
    group.count('communityCounterTags'),
  )

/**
 * If the program contains sessions, asks for confirmation before they are planned for all members of the groups.
 * Returns whether to continue.
 */
export const mayGiveToGroups = async (programId: string, groupIds: readonly string[]) => {
  const counts = await Promise.all(groupIds.map(countMembers))
  const people = counts.reduce((sum, count) => sum + count, 0)
  return mayBringSessions([programId], people)
}
