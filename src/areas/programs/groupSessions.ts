import { confirmNewSessions } from '@/areas/tasks'
import { withSubscription } from '@/core/connection'

const countMembers = (groupId: string) =>
  withSubscription('communityCounterClients', [null, null, groupId], group =>
    group.count('communityCounterTags'),
  )

/**
 * Call this before giving a program to groups. If the program contains live sessions, they will be planned for all
 * members of the groups, so asks for confirmation. Returns whether to continue.
 */
export const confirmGroupSessions = async (programId: string, groupIds: readonly string[]) => {
  const counts = await Promise.all(groupIds.map(countMembers))
  const people = counts.reduce((sum, count) => sum + count, 0)
  return confirmNewSessions([programId], people)
}
