import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { CommunityGroup, GroupProgram } from '@/both/contract/community'
import { isSame } from '@/both/edits'
import { programsOf } from '@/both/groupRules'
import { randomId } from '@/both/ids'
import { compileSelector } from '@/both/selector'
import { onDue } from '../../work/dueWork'
import { forMany } from '../../work/forMany'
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
import { isOnCalendars, passToOther } from './otherGroups'
import { mayStillGive } from './permits'

// Who joins a group gets what is still to come there, of its programs as well, and who leaves does without it: a tag
// that was given or taken by mistake is soon put right.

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

/** What was adapted for this client stays, and so does an appointment with a person. */
const stays = (event: CalEvent) => isAdapted(event) || event.type === 'liveSession'

function leave(client: Client, group: CommunityGroup, coming: readonly string[]) {
  const given = new Set(programsOf(group).map(({ assignmentId }) => assignmentId))
  for (const held of client.programs ?? []) {
    const { idClientProgram, removed, takenFrom, timeZone, endDate } = held
    const today = dayIn(timeZone)
    const midnight = atLocal(today, 0, timeZone)
    if (!given.has(idClientProgram) || removed || takenFrom || endDate <= midnight) continue
    if (passToOther(client, held)) continue
    takeProgram(client._id, held, { today, midnight }, stays)
    changeEntry(client._id, held, { leftGroup: true })
  }
  leavePosts(client, coming)
}

interface Moves {
  /** The one that was opened to others, or closed; else all may be concerned. */
  groupId?: string
  /** By client, the groups of before: what has not come from there does not come because of another tag. */
  stays?: Readonly<Record<string, readonly string[]>>
}

const moving = forMany<Moves | undefined, string>('groupMoves', ({ groupId, stays = {} } = {}) => {
  // Thousands may get a tag at once.
  const known = new Map<string, readonly string[]>()
  const comingIn = (groupId: string) => {
    if (!known.has(groupId)) known.set(groupId, comingPosts(groupId))
    return known.get(groupId)!
  }
  return clientId => {
    const { subscriptionData } = db.Clients.findOne(clientId) ?? {}
    // Who is archived finds the calendar as it was, once back.
    if (!subscriptionData || subscriptionData.archived) return
    const concerned = { owner: subscriptionData.professionalId, ...(groupId && { _id: groupId }) }
    for (const group of db.CommunityGroups.find(concerned)) {
      // As the groups before this one have left it: two may train by the same program.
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

/** Whoever looks after a client plans for that calendar. */
const belonging = ({
  tags,
  isApart,
  subscriptionData: { archived, professionalId, collaboratorId },
}: Client) => JSON.stringify([tags, isApart, archived, professionalId, collaboratorId])
const ruleOf = ({ _id, owner, tags, tagsLogic }: CommunityGroup) => ({ _id, owner, tags, tagsLogic })
type Rule = ReturnType<typeof ruleOf>

/** Tells to which groups a client belongs, or did before a change. */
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

/** Looked up with the change itself: once somebody's tags change as well, nothing tells who has joined by a new rule. */
const noteOpened = (rules: readonly Rule[]) => {
  const [before, after] = rules.map(rule => new Set(memberIds(rule))) as [Set<string>, Set<string>]
  const moved = [...new Set([...before, ...after])].filter(id => before.has(id) !== after.has(id))
  moving.note(randomId(), { groupId: rules[0]!._id }, moved)
}
// Older notes tell the rules alone.
onDue('groupOpened', noteOpened)

/** Tags come and go in many ways, and a group may be opened to others. */
beforeCommit(changes => {
  const groupsOf = groupFinder()
  const stays: Record<string, readonly string[]> = {}
  for (const { collection, before, after } of changes) {
    if (collection === 'Clients' && after) {
      const [was, is] = [before as Client | undefined, after as Client]
      // Who is new has left none.
      if (was ? belonging(was) !== belonging(is) : groupsOf(is).length)
        stays[is._id] = was && haveSameTrainers(was, is) ? groupsOf(was) : []
    } else if (collection === 'CommunityGroups' && before && after) {
      const rules = [before, after].map(group => ruleOf(group as CommunityGroup))
      if (!isSame(rules[0], rules[1])) noteOpened(rules)
    }
  }
  const moved = Object.keys(stays)
  if (moved.length && db.CommunityGroups.count({})) moving.note(randomId(), { stays }, moved)
})
