import type { Automation } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import type { Tag } from '@/both/contract/tags'
import { programsOf } from '@/both/groupRules'
import { normalTagName } from '@/both/storedWords'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { forTeam, membersOf, ownerOnly, teamOf } from '../../rights/rights'
import { inSlices } from '../../work/inSlices'
import { settings } from '../../settings'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { inLibrary } from '../library'
import { editAutomations, NOT_ARCHIVED } from '../sharing'
import { tagNamed } from './automations'
import { updateClientTagsOfProfessional } from './usedTags'

export const methods = defineMethods({
  existTags: (caller, { _tagName }) => !!tagNamed(ownerOnly(caller)._id, normalTagName(_tagName)),
  createNewTag(caller, { _tagName, _automations }) {
    const professionalId = ownerOnly(caller)._id
    const name = normalTagName(_tagName) || refuse('noName')
    if (tagNamed(professionalId, name)) refuse('tagExists')
    db.Tags.insert({ name, type: 'client', professionalId, automations: _automations, createdAt: now() })
  },
  updateTags(caller, { _tagId, _automations, _start }) {
    db.Tags.change(ownTag(caller, _tagId)._id, tag => {
      tag.automations = editAutomations(
        tag.automations,
        _start ?? tag.automations,
        _automations,
        caller.newId,
      )
    })
  },
  clientsCountByTags(caller) {
    const professionalId = teamOf(caller)
    const clients = db.Clients.find({ ...NOT_ARCHIVED, 'subscriptionData.professionalId': professionalId })
    const counts = new Map<string, number>()
    for (const name of clients.flatMap(({ tags }) => tags ?? []))
      counts.set(name, (counts.get(name) ?? 0) + 1)
    const tags = db.Tags.find({ professionalId, type: 'client' })
    return tags.map(({ _id, name }) => ({ _id, countClient: counts.get(name) ?? 0 }))
  },
  allItemsTags(caller, { _tagName }) {
    const professionalId = ownerOnly(caller)._id
    const tag = tagNamed(professionalId, normalTagName(_tagName))
    if (!tag) return []
    return Object.entries(findUses(tag)).flatMap(([type, used]) =>
      used.length ? [{ type, count: used.length, names: used.map(({ name }) => name ?? '') }] : [],
    )
  },
  async deleteClientTags(caller, { _tagId }) {
    const tag = ownTag(caller, _tagId)
    await inSlices(clientsWith(tag), client => removeTag(client, tag))
    return () => {
      // Removes the tag from clients who have got it since `inSlices` began.
      for (const client of clientsWith(tag)) removeTag(client, tag)
      removeFromAutomations(tag)
      removeFromAudiences(tag)
      removeFromInvitations(tag)
      db.Tags.remove(tag._id)
      updateClientTagsOfProfessional(tag.professionalId)
    }
  },
})

export const publications = definePublications({
  allTagsByUser: caller =>
    forTeam(caller, professionalId => ({ Tags: db.Tags.find({ professionalId, type: 'client' }) })),
})

/** Returns a tag of the team. Only the owner manages the tags. */
const ownTag = (caller: Caller, _id: string): Tag =>
  db.Tags.findOne({ _id, professionalId: ownerOnly(caller)._id }) ?? refuse('notFound')

const clientsWith = ({ professionalId, name }: Tag) =>
  db.Clients.find({ 'subscriptionData.professionalId': professionalId, tags: name })

const removeTag = ({ _id }: Client, { name }: Tag) =>
  db.Clients.change(_id, client => (client.tags = client.tags?.filter(other => other !== name)))

const asNamed = (items: readonly { _id: string; title: string }[]) =>
  items.map(({ _id, title: name }) => ({ _id, name }))

/**
 * Returns everything that uses a tag, by kind. Groups refer to a tag by its id or name, documents and videos by its
 * name, sessions and offers by its id.
 */
const findUses = ({
  _id,
  name,
  professionalId,
}: Tag): Record<string, readonly { _id: string; name?: string }[]> => {
  const givesTag = { removed: { $ne: true }, 'automations.tags': name }
  const owner = db.Professionals.findOne(professionalId)
  const groups = db.CommunityGroups.find({ owner: professionalId, tags: { $in: [_id, name] } })
  const isOpenTo = { owner: { $in: membersOf(professionalId) }, tags: _id, removed: { $ne: true } }
  const onCalendars = groups.flatMap(programsOf).filter(({ addToCalendar }) => addToCalendar)
  const posts = db.CalEventsCommunity.find({
    groupId: { $in: groups.map(group => group._id) },
    day: { $gte: dayIn(zoneOf(owner?.userId)) },
    programTask: { $exists: false },
  })
  // The sign-up in these phone apps only works as long as the tag exists.
  const apps = settings.whiteLabelApps.filter(
    app => app.subdomain === owner?.personalData?.subdomain && normalTagName(app.tag) === name,
  )
  return {
    apps: apps.map(({ packageName }) => ({ _id: packageName, name: packageName })),
    subscriptionPlans: db.SubscriptionPlans.find({ owner: professionalId, ...givesTag }),
    addons: db.Addons.find({ professionalId, ...givesTag }),
    communityGroups: groups,
    programs: db.Programs.find({ _id: { $in: onCalendars.map(({ programId }) => programId) } }),
    plannedPosts: posts.map(({ _id, workout, videoSession }) => ({
      _id,
      name: (workout ?? videoSession)?.name,
    })),
    documents: db.FilesForClients.find({ ...inLibrary(professionalId), visibleAllClients: name }),
    videoSessions: db.VideoSessions.find({ ...inLibrary(professionalId), visibility: name }),
    appointments: asNamed(db.Appointments.find({ ...isOpenTo, active: true })),
    liveSessions: asNamed(db.LiveSessions.find({ ...isOpenTo, date: { $gt: now() } })),
  }
}

/**
 * Removes the tag from groups, documents and videos that are limited to it, including those that wait for approval.
 * Otherwise, a new tag with the same name would give access to them.
 */
function removeFromAudiences({ _id: tagId, name, professionalId }: Tag) {
  const isOtherTag = (tag: string) => tag !== name
  const waiting = [db.ItemsToValidate, db.SentBack] as unknown[]
  for (const table of [db.FilesForClients, ...waiting] as (typeof db.FilesForClients)[])
    for (const { _id } of table.find({ team: professionalId, visibleAllClients: name }))
      table.change(_id, document => {
        document.visibleAllClients = (document.visibleAllClients as string[]).filter(isOtherTag)
      })
  for (const table of [db.VideoSessions, ...waiting] as (typeof db.VideoSessions)[])
    for (const { _id } of table.find({ team: professionalId, visibility: name }))
      table.change(_id, video => (video.visibility = (video.visibility as string[]).filter(isOtherTag)))
  // In groups, the id of the deleted tag replaces its name. If the name were only removed, a group that requires two
  // tags would be open to everybody who has the other tag.
  for (const { _id } of db.CommunityGroups.find({ owner: professionalId, tags: name }))
    db.CommunityGroups.change(_id, group => {
      group.tags = (group.tags as string[]).map(tag => (tag === name ? tagId : tag))
    })
}

/** Removes the tag from invitations. Otherwise, the sign-up page would reject their links. */
function removeFromInvitations({ name, professionalId }: Tag) {
  for (const { _id } of db.Guests.find({ professionalId, tags: name }))
    db.Guests.change(_id, guest => (guest.tags = guest.tags?.filter(other => other !== name)))
}

/** Removes the tag from all automations. Otherwise, clients would still get the deleted tag. */
function removeFromAutomations({ name, professionalId }: Tag) {
  const givesTag = { 'automations.tags': name }
  const withoutTag = ({ automations = [] }: { automations?: Automation[] }) => {
    for (const automation of automations) {
      if (automation.type === 'clientTags') automation.tags = automation.tags.filter(other => other !== name)
    }
  }
  for (const { _id } of db.SubscriptionPlans.find({ owner: professionalId, ...givesTag }))
    db.SubscriptionPlans.change(_id, withoutTag)
  for (const { _id } of db.Addons.find({ professionalId, ...givesTag })) db.Addons.change(_id, withoutTag)
  for (const { _id } of db.Tags.find({ professionalId, ...givesTag })) db.Tags.change(_id, withoutTag)
}
