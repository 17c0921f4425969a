import type { Client } from '@/both/contract/clients'
import type { CommunityGroup } from '@/both/contract/community'
import { mayPublish } from '@/both/groupRules'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../connection/caller'
import { keep } from '../../connection/readable'
import { refuse } from '../../connection/refuse'
import { visibleClients } from '../../connection/rights'
import { db } from '../../store/store'
import { meantSelector, NOT_APART, NOT_ARCHIVED } from '../sharing'
import { keepRule } from './formerPosts'

export type Rule = Pick<CommunityGroup, 'owner' | 'tags' | 'tagsLogic'>

/** The tags of the clients are the trainers' own affair. */
export const FOR_MEMBERS = keep([
  ...['name', 'description', 'imgId', 'owner', 'collaboratorId'],
  ...['permissions', 'viewPrograms', 'program'],
])

const ID_ALONE = { fields: { _id: 1 } } as const

const NOBODY: Selector = { _id: { $in: [] } }

/** A group names its tags by their ids, an older one by their names. Nothing remains of a deleted one. */
const tagNames = (owner: string, tags: readonly string[]) => {
  const isNamed = { $or: [{ _id: { $in: tags } }, { name: { $in: tags } }] }
  const known = db.Tags.find({ professionalId: owner, ...isNamed }, { fields: { name: 1 } })
  const find = (tag: string) => known.find(({ _id }) => _id === tag) ?? known.find(({ name }) => name === tag)
  return tags.flatMap(tag => find(tag)?.name ?? [])
}

/** The groups that somebody enters by these tags, who has carried some already, and may carry others besides. */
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
  // Who had both tags is not whoever has the one that is left.
  return andOr === 'and' && names.length < tags.length ? NOBODY : meantSelector(owner, { tags: names, andOr })
}

/**
 * Nowhere it is stored who belongs to a group: the tags tell that the clients carry at this moment. Examples never do, and
 * whoever may be anybody only by tags, which the team has given.
 */
export const members = (rule: Rule): Selector => ({
  $and: [
    { 'subscriptionData.professionalId': rule.owner },
    NOT_ARCHIVED,
    rule.tags === 'all'
      ? { ...meantSelector(rule.owner, { allBut: [] }), ...NOT_APART }
      : withTags(rule, rule.tags),
  ],
})

export const isMember = ({ _id }: Pick<Client, '_id'>, group: Rule) =>
  !!db.Clients.findOne({ $and: [{ _id }, members(group)] }, ID_ALONE)

export const memberIds = (group: Rule) => db.Clients.find(members(group), ID_ALONE).map(({ _id }) => _id)

/**
 * The owner sees all groups of the team, a client those that the client belongs to, and a collaborator those which
 * the collaborator trains or finds own clients in.
 */
const mayEnter = (caller: Caller, group: CommunityGroup) => {
  const { client, role, professional } = caller
  if (role === 'professional') return true
  if (role === 'client') return !!client && isMember(client, group)
  return (
    !!professional &&
    (!!group.collaboratorId?.includes(professional._id) ||
      !!db.Clients.findOne({ $and: [visibleClients(caller), members(group)] }, ID_ALONE))
  )
}

export const groupsOf = (caller: Caller) =>
  caller.teamId
    ? db.CommunityGroups.find({ owner: caller.teamId }).filter(group => mayEnter(caller, group))
    : []

/** A group that the caller may see; nothing for any other. */
export const groupFor = (caller: Caller, groupId: string) => {
  const { teamId } = caller
  const group = teamId ? db.CommunityGroups.findOne({ _id: groupId, owner: teamId }) : undefined
  return group && mayEnter(caller, group) ? group : undefined
}

export const ownGroup = (caller: Caller, groupId: string) =>
  groupFor(caller, groupId) ?? refuse('notFound', 'Este grupo ya no existe.')

/** Whoever may not publish fills the feed by no other way either, such as a program. */
export function permitPublishing({ role }: Caller, group: CommunityGroup) {
  if (!mayPublish(role, group)) refuse('notPublishing', 'No puedes publicar en este grupo.')
}

type Check = (caller: Caller, group: CommunityGroup) => void
const openings: Check[] = []
/** Refuses whoever may not give what new members get with a group. */
export const onGroupOpening = (check: Check) => void openings.push(check)
export const permitOpening: Check = (caller, group) => openings.forEach(check => check(caller, group))

type Ending = (caller: Caller, group: CommunityGroup) => void
const endings: Ending[] = []
/** For what else has to end with a group, in the same transaction. */
export const onGroupEnd = (ending: Ending) => void endings.push(ending)
export const endGroup = (caller: Caller, group: CommunityGroup) => {
  for (const end of endings) end(caller, group)
  keepRule(group)
  db.CommunityGroups.remove(group._id)
}
