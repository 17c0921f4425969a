import { mayBringSessions } from '@/areas/tasks'
import { whileAtHand } from '@/core/connection'

const countMembers = (groupId: string) =>
  whileAtHand('communityCounterClients', [null, null, groupId], group => group.count('communityCounterTags'))

/** Asks before a program brings sessions to the members of groups. */
export const mayGiveToGroups = async (programId: string, groupIds: readonly string[]) => {
  const counts = await Promise.all(groupIds.map(countMembers))
  const people = counts.reduce((sum, count) => sum + count, 0)
  return mayBringSessions([programId], people)
}
