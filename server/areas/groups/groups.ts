import type { CommunityGroup, GroupContent } from '@/both/contract/community'
import { isSame } from '@/both/edits'
import { mayEdit, programsOf } from '@/both/groupRules'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { applyChanges } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields, OF_CLIENTS, OF_PROFESSIONALS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { forTeam, ownerOnly, teamMember, teamOf, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { ownFile } from '../messaging'
import { sortClients } from '../sharing'
import { removingPosts } from './feed'
import {
  removeGroup,
  FOR_MEMBERS,
  groupFor,
  groupsOf,
  memberSelector,
  ownGroup,
  permitMembershipChange,
  type Rule,
} from './members'
import { clearMarksOfFormerMembers, removeMark } from './unread'

export const methods = defineMethods({
  communityGroupsByClient: caller => groupsOf(caller).map(({ _id, name }) => ({ _id, name })),
  addCommunityGroup(caller, { contentOwner, clientPublications, logic, ...content }) {
    checkContent(caller, content)
    return db.CommunityGroups.insert({
      _id: caller.newId(),
      ...content,
      owner: ownerOnly(caller)._id,
      tagsLogic: logic,
      permissions: { contentOwner, clientPublications: clientPublications === 'true' },
      createdAt: now(),
    } as CommunityGroup)
  },
  updateCommunityGroup(caller, { communityGroupId, communityGroup, start }) {
    const group = ownGroup(caller, communityGroupId)
    const changes = applyChanges(group, start, communityGroup)
    checkContent(caller, changes, group)
    if (caller.role === 'collaborator') permitChanges(caller, group, changes)
    db.CommunityGroups.change(group._id, stored => Object.assign(stored, changes))
    clearMarksOfFormerMembers(group)
  },
  removeCommunityGroup(caller, groupId) {
    const group = ownGroup(caller, groupId)
    removeGroup(caller, group)
    const posts = db.CalEventsCommunity.find({ groupId }, { fields: { _id: 1 } })
    removingPosts.enqueue(
      groupId,
      groupId,
      posts.map(({ _id }) => _id),
    )
    clearMarksOfFormerMembers(group)
  },
  updatedGroupUnreadMessages: ({ client }, { groupId }) => client && removeMark(client._id, groupId),
})

/**
 * Throws if a group would have no name, or if it gets tags, trainers or an image of another team. The present trainers
 * and the present image are accepted.
 */
function checkContent(
  caller: Caller,
  { name, tags, collaboratorId = [], imgId }: GroupContent,
  group?: CommunityGroup,
) {
  const team = teamOf(caller)
  if (name !== undefined && !name.trim()) refuse('noGroupName')
  const chosen = Array.isArray(tags) ? [...new Set(tags)] : []
  if (db.Tags.count({ _id: { $in: chosen }, professionalId: team }) < chosen.length) refuse('tagDeleted')
  for (const id of collaboratorId) if (!group?.collaboratorId?.includes(id)) teamMember(team, id)
  if (imgId && imgId !== group?.imgId) ownFile(caller, 'Images', imgId)
}

/** Counts the clients of colleagues who belong to a group by this rule. */
const countClientsOfColleagues = (caller: Caller, rule: Rule) =>
  db.Clients.count(memberSelector(rule)) -
  db.Clients.count({ $and: [visibleClients(caller), memberSelector(rule)] })

/**
 * Throws if the caller may not make these changes. Only the owner of the team decides who trains a group and who may
 * publish in it. The trainers of the group may change the rest. They may only change the rule for membership if no
 * clients of colleagues belong to the group.
 */
function permitChanges(caller: Caller, group: CommunityGroup, changes: GroupContent) {
  if (!mayEdit(caller.role, caller.professional?._id, group)) refuse('ownerSettles')
  const changed = { ...group, ...changes } as CommunityGroup
  if (!isSame(changed.permissions, group.permissions)) refuse('ownerSettles')
  if (!isSame(changed.collaboratorId ?? [], group.collaboratorId ?? [])) refuse('ownerSettles')
  const isSameRule = changed.tagsLogic === group.tagsLogic && isSame(changed.tags, group.tags)
  if (!isSameRule) permitMembershipChange(caller, group)
  if (!isSameRule && [group, changed].some(rule => countClientsOfColleagues(caller, rule) > 0))
    refuse('clientsOfOthers')
}

/** Returns the members with these ids. For clients of colleagues, only name and photo are included. */
const findShownMembers = (caller: Caller, ids: readonly string[]) => {
  const ofMembers = { _id: { $in: ids } }
  const known = db.Clients.find(
    { $and: [visibleClients(caller), ofMembers] },
    selectFields([...Object.keys(OF_CLIENTS.inGroups.fields), 'subscriptionData.collaboratorId']),
  )
  const all = new Map([...db.Clients.find(ofMembers, OF_CLIENTS.inGroups), ...known].map(c => [c._id, c]))
  return ids.map(id => all.get(id)!)
}

export const publications = definePublications({
  allCommunityGroups: caller => forTeam(caller, () => ({ CommunityGroups: groupsOf(caller) })),
  communityGroupsToClient(caller) {
    const groups = groupsOf(caller)
    const trainers = new Set(groups.flatMap(({ collaboratorId = [] }) => collaboratorId))
    return {
      CommunityGroups: db.CommunityGroups.find({ _id: { $in: groups.map(({ _id }) => _id) } }, FOR_MEMBERS),
      Professionals: db.Professionals.find({ _id: { $in: [...trainers] } }, OF_PROFESSIONALS.inGroups),
    }
  },
  allClientsGroups(caller, { groupId, limit }) {
    const group = groupFor(caller, groupId)
    if (!group) return {}
    const all = sortClients(db.Clients.find(memberSelector(group), OF_CLIENTS.inGroups), {
      orderBy: 'personalData.name',
      order: 1,
    })
    const ids = all.slice(0, limit).map(({ _id }) => _id)
    return { Clients: findShownMembers(caller, ids), counts: { membersCount: all.length } }
  },
  communityCounterClients(caller, tags, tagsLogic, groupId) {
    const group = groupId ? groupFor(caller, groupId) : undefined
    // Ignores `tags` for clients, because they may only count the members of their own groups.
    const rule =
      caller.role === 'client' || (!tags && groupId)
        ? group
        : { owner: teamOf(caller), tags: tags ?? 'all', tagsLogic: tagsLogic ?? 'or' }
    return {
      counts: {
        communityCounterTags: rule ? db.Clients.count(memberSelector(rule)) : 0,
        clientsOfColleagues:
          rule && caller.role === 'collaborator' ? countClientsOfColleagues(caller, rule) : 0,
      },
    }
  },
  getProgramsGroup(caller, groupId) {
    const group = groupFor(caller, groupId)
    if (!group) return {}
    const findNames = (ids: readonly string[]) =>
      db.Programs.find({ _id: { $in: ids } }, { fields: { name: 1, nextProgram: 1, weeksCounter: 1 } })
    const programs = findNames(programsOf(group).map(({ programId }) => programId))
    return {
      Programs: [
        ...programs,
        ...findNames(programs.flatMap(({ nextProgram }) => nextProgram?.nextProgramId ?? [])),
      ],
    }
  },
})
