import { confirmNewSessions } from '@/areas/tasks'
import { withSubscription } from '@/core/connection'

const countMembers = (groupId: string) =>
  withSubscription('communityCounterClients', [null, null, groupId], group =>
    group.count('communityCounterTags'),
  )

/**
 * Asks for confirmation before a program with live sessions is assigned to groups, because the sessions will be planned
 * for all members. Returns whether to continue.
 */
export const confirmGroupSessions = async (programId: string, groupIds: readonly string[]) => {
  const counts = await Promise.all(groupIds.map(countMembers))
  const people = counts.reduce((sum, count) => sum + count, 0)
  return confirmNewSessions([programId], people)
}
