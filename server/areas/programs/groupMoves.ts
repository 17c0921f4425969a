/**
 * Updates the calendars of clients who enter or leave a group, which happens when their tags or the membership rule of
 * the group change. A client who enters gets the coming posts and the rest of the programs of the group. A client who
 * leaves loses the coming events.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { CommunityGroup, GroupProgram } from '@/both/contract/community'
import { isSame } from '@/both/edits'
import { programsOf } from '@/both/groupRules'
import { randomId } from '@/both/ids'
import { compileSelector } from '@/both/selector'
import { onDue } from '../../work/dueWork'
import { defineBulkWork } from '../../work/bulkWork'
import { db, type ChangeOf } from '../../store/store'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'
import {
  comingPosts,
  giverIn,
  isMember,
  removeComingPosts,
  looksAfter,
  memberIds,
  memberSelector,
  groupReference,
  planComingPost,
} from '../groups'
import { isAdapted } from '../tasks'
import { changeEntry, giveProgram, hasProgram, removeClientProgram } from './assignments'
import { hasEnded, linkPosts, firstDayInGroup } from './groupDays'
import { isOnCalendars, moveToOtherGroup } from './otherGroups'
import { mayStillGive } from './permits'

function giveRestOfProgram(client: Client, group: CommunityGroup, entry: GroupProgram) {
  const program = db.Programs.findOne(entry.programId)
  const [by, start] = [giverIn(group, entry.by), firstDayInGroup(group, entry)]
  if (!program || hasEnded(group, entry, dayIn(zoneOf(client.userId)))) return
  if (!looksAfter(by, client) || !mayStillGive(by, program)) return
  const { assignmentId } = entry
  if (hasProgram(client, { programId: program._id, start, assignmentId: assignmentId! })) return
  const ofGroup = groupReference(group)
  giveProgram({ program, clientId: client._id, by, start, assignmentId, ofGroup, isLate: true })
  linkPosts(client._id, group, program._id)
}

/**
 * Whether an event stays on the calendar of a client who leaves the group. This applies to events that were adapted for
 * this client, and to live sessions, which are appointments with a person.
 */
const keepsEvent = (event: CalEvent) => isAdapted(event) || event.type === 'liveSession'

function leaveGroup(client: Client, group: CommunityGroup, coming: readonly string[]) {
  const assignmentIds = new Set(programsOf(group).map(({ assignmentId }) => assignmentId))
  for (const entry of client.programs ?? []) {
    const { idClientProgram, removed, takenFrom, timeZone, endDate } = entry
    const today = dayIn(timeZone)
    const midnight = atLocal(today, 0, timeZone)
    if (!assignmentIds.has(idClientProgram) || removed || takenFrom || endDate <= midnight) continue
    if (moveToOtherGroup(client, entry)) continue
    removeClientProgram(client._id, entry, { today, midnight }, keepsEvent)
    changeEntry(client._id, entry, { leftGroup: true })
  }
  removeComingPosts(client, coming)
}

interface Moves {
  /** The group whose rule was changed. Undefined: all groups of the team are checked. */
  groupId?: string
  /**
   * The ids of the groups to which a client belonged before the change, by client id. The client does not get the
   * programs and posts of these groups again.
   */
  stays?: Readonly<Record<string, readonly string[]>>
}

const moving = defineBulkWork<Moves | undefined, string>(
  'groupMoves',
  ({ groupId, stays: formerGroups = {} } = {}) => {
    // The coming posts of each group are cached, because thousands of clients may get a tag at once.
    const postsByGroup = new Map<string, readonly string[]>()
    const findComingPosts = (groupId: string) => {
      if (!postsByGroup.has(groupId)) postsByGroup.set(groupId, comingPosts(groupId))
      return postsByGroup.get(groupId)!
    }
    return clientId => {
      const { subscriptionData } = db.Clients.findOne(clientId) ?? {}
      // The calendars of archived clients stay unchanged, in case the clients come back.
      if (!subscriptionData || subscriptionData.archived) return
      const affectedGroups = { owner: subscriptionData.professionalId, ...(groupId && { _id: groupId }) }
      for (const group of db.CommunityGroups.find(affectedGroups)) {
        // Reads the client again for each group, because the work for the previous group may have changed the client's
        // programs.
        const client = db.Clients.findOne(clientId)!
        if (!isMember(client, group)) {
          leaveGroup(client, group, findComingPosts(group._id))
          continue
        }
        if (formerGroups[clientId]?.includes(group._id)) continue
        for (const entry of programsOf(group).filter(isOnCalendars)) giveRestOfProgram(client, group, entry)
        for (const postId of findComingPosts(group._id)) planComingPost(client, postId, group)
      }
    }
  },
)

/**
 * Returns a text that changes whenever the client may enter or leave groups. It includes the trainers of the client,
 * because only they can plan for this client in a group.
 */
const membershipKey = ({
  tags,
  isApart,
  subscriptionData: { archived, professionalId, collaboratorId },
}: Client) => JSON.stringify([tags, isApart, archived, professionalId, collaboratorId])
const ruleOf = ({ _id, owner, tags, tagsLogic }: CommunityGroup) => ({ _id, owner, tags, tagsLogic })
type Rule = ReturnType<typeof ruleOf>

/**
 * Returns a function that finds the ids of a client's groups. The function checks the client document that it receives,
 * not the stored one. So it can also find the groups from before a change.
 */
const createGroupFinder = () => {
  const groupsByOwner = new Map<string, { _id: string; has: (client: Client) => boolean }[]>()
  const findGroups = (owner: string) =>
    db.CommunityGroups.find({ owner }).map(group => ({
      _id: group._id,
      has: compileSelector(memberSelector(group)),
    }))
  return (client: Client) => {
    const { professionalId: owner } = client.subscriptionData
    if (!groupsByOwner.has(owner)) groupsByOwner.set(owner, findGroups(owner))
    return groupsByOwner.get(owner)!.flatMap(({ _id, has }) => (has(client) ? _id : []))
  }
}

const haveSameTrainers = (one: Client, other: Client) =>
  isSame(one.subscriptionData.collaboratorId, other.subscriptionData.collaboratorId)

/**
 * Updates the calendars of all clients who enter or leave a group because its rule has changed. Call it in the
 * transaction that changes the rule, because the former members cannot be found afterwards.
 */
const updateForNewRule = (rules: readonly Rule[]) => {
  const [before, after] = rules.map(rule => new Set(memberIds(rule))) as [Set<string>, Set<string>]
  const moved = [...new Set([...before, ...after])].filter(id => before.has(id) !== after.has(id))
  moving.enqueue(randomId(), { groupId: rules[0]!._id }, moved)
}
// Only runs work that an older version of the application has stored. It contains the old and the new rule of a group.
onDue('groupOpened', updateForNewRule)

/** Updates the calendars of clients whose tags or trainers have changed, or whose group has a new rule. */
export function updateGroupCalendars(changes: readonly ChangeOf<'Clients' | 'CommunityGroups'>[]) {
  const groupsOf = createGroupFinder()
  const formerGroups: Record<string, readonly string[]> = {}
  for (const { collection, before, after } of changes) {
    if (collection === 'Clients' && after) {
      // A new client without groups needs no update.
      if (before ? membershipKey(before) !== membershipKey(after) : groupsOf(after).length)
        // New trainers may plan things that the former trainers could not plan. So after a change of trainers, the
        // client gets the programs and posts of all groups again.
        formerGroups[after._id] = before && haveSameTrainers(before, after) ? groupsOf(before) : []
    } else if (collection === 'CommunityGroups' && before && after) {
      const rules = [before, after].map(ruleOf)
      if (!isSame(rules[0], rules[1])) updateForNewRule(rules)
    }
  }
  const moved = Object.keys(formerGroups)
  if (moved.length && db.CommunityGroups.count({})) moving.enqueue(randomId(), { stays: formerGroups }, moved)
}
