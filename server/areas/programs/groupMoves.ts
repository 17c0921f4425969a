/**
 * Updates the calendars of clients who enter or leave a group, which happens when their tags or the rule of the group
 * change. A client who enters gets the coming posts and the rest of the programs of the group. A client who leaves
 * loses the coming events. So a tag that was set by mistake can be corrected.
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
import { beforeCommit, db } from '../../store/store'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'
import {
  comingPosts,
  giverIn,
  isMember,
  leavePosts,
  looksAfter,
  memberIds,
  members,
  originIn,
  planComingPost,
} from '../groups'
import { isAdapted } from '../tasks'
import { changeEntry, giveProgram, hasAlready, takeProgram } from './assignments'
import { isOver, linkPosts, startOf } from './groupDays'
import { isOnCalendars, moveToOtherGroup } from './otherGroups'
import { mayStillGive } from './permits'

function giveRest(client: Client, group: CommunityGroup, entry: GroupProgram) {
  const program = db.Programs.findOne(entry.programId)
  const [by, start] = [giverIn(group, entry.by), startOf(group, entry)]
  if (!program || isOver(group, entry, dayIn(zoneOf(client.userId)))) return
  if (!looksAfter(by, client) || !mayStillGive(by, program)) return
  const { assignmentId } = entry
  if (hasAlready(client, { programId: program._id, start, assignmentId: assignmentId! })) return
  const ofGroup = originIn(group)
  giveProgram({ program, clientId: client._id, by, start, assignmentId, ofGroup, isLate: true })
  linkPosts(client._id, group, program._id)
}

/**
 * Whether an event stays on the calendar of a client who leaves the group. This applies to events that were adapted for
 * this client, and to live sessions, which are appointments with a person.
 */
const stays = (event: CalEvent) => isAdapted(event) || event.type === 'liveSession'

function leave(client: Client, group: CommunityGroup, coming: readonly string[]) {
  const given = new Set(programsOf(group).map(({ assignmentId }) => assignmentId))
  for (const held of client.programs ?? []) {
    const { idClientProgram, removed, takenFrom, timeZone, endDate } = held
    const today = dayIn(timeZone)
    const midnight = atLocal(today, 0, timeZone)
    if (!given.has(idClientProgram) || removed || takenFrom || endDate <= midnight) continue
    if (moveToOtherGroup(client, held)) continue
    takeProgram(client._id, held, { today, midnight }, stays)
    changeEntry(client._id, held, { leftGroup: true })
  }
  leavePosts(client, coming)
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

const moving = defineBulkWork<Moves | undefined, string>('groupMoves', ({ groupId, stays = {} } = {}) => {
  // The coming posts of each group are cached, because thousands of clients may get a tag at once.
  const known = new Map<string, readonly string[]>()
  const comingIn = (groupId: string) => {
    if (!known.has(groupId)) known.set(groupId, comingPosts(groupId))
    return known.get(groupId)!
  }
  return clientId => {
    const { subscriptionData } = db.Clients.findOne(clientId) ?? {}
    // The calendars of archived clients stay unchanged, in case the clients come back.
    if (!subscriptionData || subscriptionData.archived) return
    const concerned = { owner: subscriptionData.professionalId, ...(groupId && { _id: groupId }) }
    for (const group of db.CommunityGroups.find(concerned)) {
      // Reads the client again for each group: if two groups have the same program, the first one may have changed it
      // on the calendar.
      const client = db.Clients.findOne(clientId)!
      if (!isMember(client, group)) {
        leave(client, group, comingIn(group._id))
        continue
      }
      if (stays[clientId]?.includes(group._id)) continue
      for (const entry of programsOf(group).filter(isOnCalendars)) giveRest(client, group, entry)
      for (const postId of comingIn(group._id)) planComingPost(client, postId, group)
    }
  }
})

/**
 * Returns a text that changes whenever the client may enter or leave groups. It includes the trainers of the client,
 * because only they can plan for this client in a group.
 */
const belonging = ({
  tags,
  isApart,
  subscriptionData: { archived, professionalId, collaboratorId },
}: Client) => JSON.stringify([tags, isApart, archived, professionalId, collaboratorId])
const ruleOf = ({ _id, owner, tags, tagsLogic }: CommunityGroup) => ({ _id, owner, tags, tagsLogic })
type Rule = ReturnType<typeof ruleOf>

/**
 * Returns a function that finds the ids of the groups of a client. It also accepts a client document from before a
 * change.
 */
const groupFinder = () => {
  const known = new Map<string, { _id: string; has: (client: Client) => boolean }[]>()
  const groupsBy = (owner: string) =>
    db.CommunityGroups.find({ owner }).map(group => ({
      _id: group._id,
      has: compileSelector(members(group)),
    }))
  return (client: Client) => {
    const { professionalId: owner } = client.subscriptionData
    if (!known.has(owner)) known.set(owner, groupsBy(owner))
    return known.get(owner)!.flatMap(({ _id, has }) => (has(client) ? _id : []))
  }
}

const haveSameTrainers = (one: Client, other: Client) =>
  isSame(one.subscriptionData.collaboratorId, other.subscriptionData.collaboratorId)

/**
 * Updates the calendars of all clients who enter or leave a group because its rule has changed. Call it in the
 * transaction that changes the rule: after a later change of tags, the former members would be unknown.
 */
const noteOpened = (rules: readonly Rule[]) => {
  const [before, after] = rules.map(rule => new Set(memberIds(rule))) as [Set<string>, Set<string>]
  const moved = [...new Set([...before, ...after])].filter(id => before.has(id) !== after.has(id))
  moving.enqueue(randomId(), { groupId: rules[0]!._id }, moved)
}
// Older versions have stored due work of this kind. It contains the old and the new rule of a group.
onDue('groupOpened', noteOpened)

/** Checks every transaction, because tags and rules are changed in many places. */
beforeCommit(changes => {
  const groupsOf = groupFinder()
  const stays: Record<string, readonly string[]> = {}
  for (const { collection, before, after } of changes) {
    if (collection === 'Clients' && after) {
      const [was, is] = [before as Client | undefined, after as Client]
      // A new client without groups needs no update.
      if (was ? belonging(was) !== belonging(is) : groupsOf(is).length)
        // After a change of trainers, the client gets the programs and posts of all groups: the new trainers may plan
        // what the former ones could not.
        stays[is._id] = was && haveSameTrainers(was, is) ? groupsOf(was) : []
    } else if (collection === 'CommunityGroups' && before && after) {
      const rules = [before, after].map(group => ruleOf(group as CommunityGroup))
      if (!isSame(rules[0], rules[1])) noteOpened(rules)
    }
  }
  const moved = Object.keys(stays)
  if (moved.length && db.CommunityGroups.count({})) moving.enqueue(randomId(), { stays }, moved)
})
