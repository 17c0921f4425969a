import { offerToInitiateService } from '@/areas/sharing'
import { mayBringSessions } from '@/areas/tasks'
import { Clients } from '@/collections'
import { whileAtHand } from '@/core/connection'

const countMembers = (groupId: string) =>
  whileAtHand('communityCounterClients', [null, null, groupId], group => group.count('communityCounterTags'))

/** Asks before a program brings sessions to the members of groups. */
export const mayGiveToGroups = async (programId: string, groupIds: readonly string[]) => {
  const counts = await Promise.all(groupIds.map(countMembers))
  const people = counts.reduce((sum, count) => sum + count, 0)
  return mayBringSessions([programId], people)
}

const MOST_MEMBERS = 20_000
const membersOf = (groupId: string) =>
  whileAtHand('allClientsGroups', [{ groupId, limit: MOST_MEMBERS }], members =>
    members.find(Clients).map(({ _id }) => _id),
  )

/** Once the members of groups have something on their calendars. */
export const offerServiceToGroups = async (groupIds: readonly string[]) => {
  const members = await Promise.all(groupIds.map(membersOf)).catch(() => [])
  await offerToInitiateService(members.flat())
}
