/** Finds and sorts clients by the filters of the client list. Bulk actions and other screens use them, too. */
import type { ClientOrder, StatusFilter } from '@/both/clientFilters'
import type { Client, ClientFilter } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import type { Selector } from '@/both/selector/types'
import { plainText } from '@/both/plainText'
import { thisMinute } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { OF_CLIENTS } from '../../rights/readable'
import { isPermitted, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'

interface ClientQuery {
  search?: string | null
  tags?: readonly string[] | null
  andOr?: 'and' | 'or' | null
  filter?: ClientFilter | null
}

const SUBSCRIPTION = 'subscriptionData'
const CARERS = `${SUBSCRIPTION}.collaboratorId`
export const ARCHIVED: Selector = { [`${SUBSCRIPTION}.archived`]: true }
export const NOT_ARCHIVED: Selector = { [`${SUBSCRIPTION}.archived`]: { $ne: true } }
const ASSIGNED: Selector = { [`${CARERS}.0`]: { $exists: true } }
export const NO_EXAMPLE: Selector = { 'personalData.demo': { $ne: true } }
/** Clients who have signed up, but have neither confirmed their email address nor paid anything. */
export const APART: Selector = { isApart: true }
export const NOT_APART: Selector = { isApart: { $ne: true } }
export const UNASSIGNED: Selector = { ...NOT_ARCHIVED, [`${CARERS}.0`]: { $exists: false } }

const subscriptionIs = (fields: object): Selector =>
  Object.fromEntries(Object.entries(fields).map(([field, value]) => [`${SUBSCRIPTION}.${field}`, value]))
const runsByCard = { status: { $in: ['active', 'trialing'] } }
const hasEnded = () =>
  subscriptionIs({ cancel_at_period_end: true, current_period_end: { $lt: thisMinute() } })

const BY_STATUS: Record<StatusFilter, () => Selector> = {
  active: () => ({ ...subscriptionIs(runsByCard), $nor: [hasEnded()] }),
  pending: () => subscriptionIs({ ...runsByCard, planActive: false }),
  activeGuest: () => subscriptionIs({ status: 'activeGuest' }),
  waitingForOfferedPlan: () => subscriptionIs({ status: 'activeGuest', waitingForOfferedPlan: true }),
  pendingActivation: () => subscriptionIs({ status: 'activeGuest', pendingInvitation: true }),
  canceled: () => ({ $or: [subscriptionIs({ status: 'canceled' }), hasEnded()] }),
  incomplete: () => subscriptionIs({ status: 'incomplete' }),
  issue: () => subscriptionIs({ status: 'issue' }),
  past_due: () => subscriptionIs({ status: 'past_due' }),
}

const byTable = (asignated: boolean | null | undefined): Selector => {
  if (asignated === null) return ARCHIVED
  if (asignated === undefined) return NOT_ARCHIVED
  return asignated ? { ...NOT_ARCHIVED, ...ASSIGNED } : UNASSIGNED
}

const namesOf = (tags: readonly string[], areNames?: boolean) =>
  areNames ? tags : db.Tags.find({ _id: { $in: tags } }).map(({ name }) => String(name))

const byTags = ({ tags, andOr, filter }: ClientQuery): Selector[] => {
  if (!tags?.length) return []
  const names = namesOf(tags, filter?.tagsNames)
  return [{ tags: andOr === 'and' ? { $all: names } : { $in: names } }]
}

const selectorOf = (caller: Caller, query: ClientQuery): Selector => {
  const { asignated, apart, status, professional, examples } = query.filter ?? {}
  return {
    $and: [
      visibleClients(caller),
      byTable(asignated),
      ...(apart === undefined ? [] : [apart ? APART : NOT_APART]),
      ...byTags(query),
      ...(status?.length ? [{ $or: status.map(name => BY_STATUS[name]()) }] : []),
      ...(professional ? [{ [CARERS]: professional }] : []),
      ...(examples === false ? [NO_EXAMPLE] : []),
    ],
  }
}

/** Caches a text of each client document. Stored documents are replaced, never modified, so the text stays valid. */
const cachePlainText = (textOf: (client: Client) => string) => {
  const known = new WeakMap<Client, string>()
  return (client: Client) => {
    const text = known.get(client) ?? plainText(textOf(client))
    known.set(client, text)
    return text
  }
}
const plainName = cachePlainText(fullName)
const plainEmail = cachePlainText(({ personalData }) => personalData.email ?? '')

/**
 * Returns a function that says whether a client matches all typed words, in any order. Email addresses are only
 * searched if the caller may read them.
 */
export const bySearch = (caller: Caller, search: string | null | undefined) => {
  const words = plainText(search ?? '')
    .split(/\s+/)
    .filter(Boolean)
  const mayReadEmails = isPermitted(caller, 'user_info')
  return (client: Client) =>
    words.every(
      word => plainName(client).includes(word) || (mayReadEmails && plainEmail(client).includes(word)),
    )
}

/** The values to sort by. Accents are ignored: Álvaro is listed under A, not after Zoe. */
const ORDER_KEYS: Record<ClientOrder, (client: Client) => string | number> = {
  'personalData.name': plainName,
  'subscriptionData.plan_name': ({ subscriptionData }) => plainText(subscriptionData.plan_name ?? ''),
  createdAt: ({ createdAt }) => createdAt?.getTime() ?? 0,
  'subscriptionData.compliance.week': ({ subscriptionData }) => subscriptionData.compliance?.week ?? -1,
  // New clients count as active on the day on which they were added, so that they are at the top.
  'subscriptionData.compliance.lastCalEventCompleted': ({ subscriptionData, createdAt }) =>
    Math.max(subscriptionData.compliance?.lastCalEventCompleted?.getTime() ?? 0, createdAt?.getTime() ?? 0),
  'subscriptionData.unreadPurchases': ({ subscriptionData }) => Number(subscriptionData.unreadPurchases ?? 0),
}

/** Sorts clients. By default, the clients with the latest activity come first. */
export const sortClients = (clients: readonly Client[], { orderBy, order = -1 }: ClientFilter) => {
  const keyOf = ORDER_KEYS[orderBy ?? 'subscriptionData.compliance.lastCalEventCompleted']
  const keyed = clients.map(client => ({ client, key: keyOf(client) }))
  keyed.sort((one, other) => (one.key < other.key ? -order : one.key > other.key ? order : 0))
  return keyed.map(({ client }) => client)
}

/**
 * A cache of sorted lists. The keys are the unsorted lists: the store returns the same array for the same query, so
 * users share the result.
 */
const sortedLists = new WeakMap<readonly Client[], Map<string, readonly Client[]>>()
const sortOnce = (clients: readonly Client[], filter: ClientFilter) => {
  const known = sortedLists.get(clients) ?? new Map<string, readonly Client[]>()
  sortedLists.set(clients, known)
  const name = `${filter.orderBy} ${filter.order}`
  const found = known.get(name) ?? sortClients(clients, filter)
  known.set(name, found)
  return found
}

/** Returns all matching clients that the caller may see, sorted, with the fields that lists show. */
export const findClients = (caller: Caller, query: ClientQuery) => {
  const clients = db.Clients.find(selectorOf(caller, query), OF_CLIENTS.inAnyList)
  const found = sortOnce(clients, query.filter ?? {})
  return query.search ? found.filter(bySearch(caller, query.search)) : found
}

const countClients = (selector: Selector) => {
  const found = db.Clients.find({ ...NOT_ARCHIVED, ...NO_EXAMPLE, ...selector })
  const guests = found.filter(({ subscriptionData }) => subscriptionData.status === 'activeGuest')
  return { activeClientsPay: found.length - guests.length, activeClientsGuest: guests.length }
}
/** Counts the paying clients and the guests (clients without a paid plan) of one trainer. */
export const calculatedClients = (professionalId: string) => countClients({ [CARERS]: professionalId })
/** Counts the paying clients and the guests of a whole team. */
export const calculatedClientsOfTeam = (teamId: string) =>
  countClients({ 'subscriptionData.professionalId': teamId })
