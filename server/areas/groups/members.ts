/** Decides who belongs to a group, and who may see it and publish in it. */
import type { Client } from '@/both/contract/clients'
import type { CommunityGroup } from '@/both/contract/community'
import { mayPublish } from '@/both/groupRules'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../rights/caller'
import { selectFields } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { audienceSelector, NOT_APART, NOT_ARCHIVED } from '../sharing'
import { storeFormerRule } from './formerPosts'

export type Rule = Pick<CommunityGroup, 'owner' | 'tags' | 'tagsLogic'>

/** The fields of a group that its members may read. The tags are missing, because clients must not see them. */
export const FOR_MEMBERS = selectFields([
  ...['name', 'description', 'imgId', 'owner', 'collaboratorId'],
  ...['permissions', 'viewPrograms', 'program'],
])

const ONLY_ID = { fields: { _id: 1 } } as const

const NOBODY: Selector = { _id: { $in: [] } }

/**
 * Returns the names of a group's tags. The group stores their ids or, in old data, their names. Deleted tags are left
 * out.
 */
const tagNames = (owner: string, tags: readonly string[]) => {
  const isNamed = { $or: [{ _id: { $in: tags } }, { name: { $in: tags } }] }
  const known = db.Tags.find({ professionalId: owner, ...isNamed }, { fields: { name: 1 } })
  const find = (tag: string) => known.find(({ _id }) => _id === tag) ?? known.find(({ name }) => name === tag)
  return tags.flatMap(tag => find(tag)?.name ?? [])
}

/**
 * Returns the groups that a client enters by getting the tags `gained`. `carried`: the tags that the client had before.
 * `others`: other tags that the client may have. They matter for groups that require several tags.
 */
export const groupsEnteredBy = (
  owner: string,
  gained: readonly string[],
  carried: readonly string[],
  others: readonly string[],
) =>
  db.CommunityGroups.find({ owner }).filter(({ tags, tagsLogic }) => {
    if (tags === 'all') return false
    const names = tagNames(owner, tags)
    const isIn = (held: readonly string[]) =>
      tagsLogic === 'or'
        ? names.some(name => held.includes(name))
        : names.length === tags.length && names.every(name => held.includes(name))
    return names.some(name => gained.includes(name)) && !isIn(carried) && isIn([...gained, ...others])
  })

const withTags = ({ owner, tagsLogic }: Rule, tags: readonly string[]) => {
  const names = tagNames(owner, tags)
  const andOr = tagsLogic === 'or' ? 'or' : 'and'
  // If a group requires several tags, and one of them was deleted, the group has no members. Otherwise, clients who
  // only have the other tags would enter.
  return andOr === 'and' && names.length < tags.length
    ? NOBODY
    : audienceSelector(owner, { tags: names, andOr })
}

/**
 * Returns a selector for the members of a group. Membership is not stored: it follows from the present tags of the
 * clients. Sample clients are never members. Clients who have neither confirmed their email nor paid anything
 * (`isApart`) can only belong to groups with tags, because the team has given them these tags.
 */
export const memberSelector = (rule: Rule): Selector => ({
  $and: [
    { 'subscriptionData.professionalId': rule.owner },
    NOT_ARCHIVED,
    rule.tags === 'all'
      ? { ...audienceSelector(rule.owner, { allBut: [] }), ...NOT_APART }
      : withTags(rule, rule.tags),
  ],
})

export const isMember = ({ _id }: Pick<Client, '_id'>, group: Rule) =>
  !!db.Clients.findOne({ $and: [{ _id }, memberSelector(group)] }, ONLY_ID)

export const memberIds = (group: Rule) =>
  db.Clients.find(memberSelector(group), ONLY_ID).map(({ _id }) => _id)

/**
 * Whether the caller may see a group. The owner sees all groups of the team. Clients see the groups to which they
 * belong. Collaborators see the groups that they train, and those to which one of their clients belongs.
 */
const maySeeGroup = (caller: Caller, group: CommunityGroup) => {
  const { client, role, professional } = caller
  if (role === 'professional') return true
  if (role === 'client') return !!client && isMember(client, group)
  return (
    !!professional &&
    (!!group.collaboratorId?.includes(professional._id) ||
      !!db.Clients.findOne({ $and: [visibleClients(caller), memberSelector(group)] }, ONLY_ID))
  )
}

/** Returns the groups that the caller may see. */
export const groupsOf = (caller: Caller) =>
  caller.teamId
    ? db.CommunityGroups.find({ owner: caller.teamId }).filter(group => maySeeGroup(caller, group))
    : []

/** Returns a group that the caller may see, or undefined. */
export const groupFor = (caller: Caller, groupId: string) => {
  const { teamId } = caller
  const group = teamId ? db.CommunityGroups.findOne({ _id: groupId, owner: teamId }) : undefined
  return group && maySeeGroup(caller, group) ? group : undefined
}

/** Returns a group that the caller may see, or throws. */
export const ownGroup = (caller: Caller, groupId: string) => groupFor(caller, groupId) ?? refuse('notFound')

/**
 * Throws if the caller may not publish in a group. Also call it before a program is added to a group, because the tasks
 * of the program are posted every day.
 */
export function permitPublishing({ role }: Caller, group: CommunityGroup) {
  if (!mayPublish(role, group)) refuse('notPublishing')
}

type MembershipCheck = (caller: Caller, group: CommunityGroup) => void
const membershipChecks: MembershipCheck[] = []
/**
 * Registers a check that runs when a collaborator changes the membership rule of a group. The check throws if the
 * collaborator may not give new members what they would get in the group.
 */
export const onMembershipChange = (check: MembershipCheck) => void membershipChecks.push(check)
export const permitMembershipChange: MembershipCheck = (caller, group) =>
  membershipChecks.forEach(check => check(caller, group))

type RemovalHandler = (caller: Caller, group: CommunityGroup) => void
const removalHandlers: RemovalHandler[] = []
/** Registers a function that runs when a group is deleted, in the same transaction. */
export const onGroupRemoval = (handler: RemovalHandler) => void removalHandlers.push(handler)
export const removeGroup = (caller: Caller, group: CommunityGroup) => {
  for (const handle of removalHandlers) handle(caller, group)
  storeFormerRule(group)
  db.CommunityGroups.remove(group._id)
}
