import type { Client } from '@/both/contract/clients'
import type { CommunityGroup, GroupProgram } from '@/both/contract/community'
import { programsOf } from '@/both/groupRules'
import { randomId } from '@/both/ids'
import { forMany } from '../../forMany'
import { daysAfter } from '../../plannedDays'
import { afterCommit, db, transaction } from '../../store/store'
import { dayIn, zoneOf } from '../../timeZones'
import { comingPosts, isMember, looksAfter, memberIds, originIn, planComingPost } from '../groups'
import { giveProgram } from './assignments'
import { linkPosts, startOf } from './groupDays'
import { mayStillGive } from './permits'

// Who joins a group gets what is still to come there, of its programs as well. Who leaves keeps the calendar:
// tags come and go for many reasons, and what was adapted for one person would be lost.

const isOnCalendars = ({ addToCalendar, assignmentId }: GroupProgram) => !!addToCalendar && !!assignmentId

function giveRest(client: Client, group: CommunityGroup, entry: GroupProgram) {
  const program = db.Programs.findOne(entry.programId)
  const [by, start] = [entry.by ?? group.owner, startOf(group, entry)]
  const length = 7 * (program?.program?.weeks.length ?? 0)
  const isOver = daysAfter(start, length) <= dayIn(zoneOf(client.userId))
  if (!program || isOver || !looksAfter(by, client) || !mayStillGive(by, program)) return
  const { assignmentId } = entry
  const ofGroup = originIn(group)
  giveProgram({ program, clientId: client._id, by, start, assignmentId, ofGroup, isLate: true })
  linkPosts(client._id, group, program._id)
}

const joining = forMany<undefined, string>('groupNewcomers', () => {
  // Thousands may get a tag at once.
  const known = new Map<string, readonly string[]>()
  const comingIn = (groupId: string) => {
    if (!known.has(groupId)) known.set(groupId, comingPosts(groupId))
    return known.get(groupId)!
  }
  return clientId => {
    const client = db.Clients.findOne(clientId)
    if (!client) return
    for (const group of db.CommunityGroups.find({ owner: client.subscriptionData.professionalId })) {
      if (!isMember(client, group)) continue
      for (const entry of programsOf(group).filter(isOnCalendars)) giveRest(client, group, entry)
      for (const postId of comingIn(group._id)) planComingPost(client, postId, group)
    }
  }
})

/** Whoever looks after a client plans for that calendar. */
const belonging = ({ tags, subscriptionData: { archived, professionalId, collaboratorId } }: Client) =>
  JSON.stringify([tags, archived, professionalId, collaboratorId])
const ruleOf = ({ tags, tagsLogic }: CommunityGroup) => JSON.stringify([tags, tagsLogic])

/** Tags come and go in many ways, and a group may be opened to more people. */
afterCommit(changes => {
  const moved = changes.flatMap(({ collection, before, after }) => {
    if (!after) return []
    if (collection === 'Clients') {
      const [was, is] = [before as Client | undefined, after as Client]
      return was && belonging(was) === belonging(is) ? [] : is._id
    }
    if (collection !== 'CommunityGroups' || !before) return []
    const [was, is] = [before as CommunityGroup, after as CommunityGroup]
    return ruleOf(was) === ruleOf(is) ? [] : memberIds(is)
  })
  if (moved.length && db.CommunityGroups.count({}))
    transaction(() => joining.note(randomId(), undefined, [...new Set(moved)]))
})
