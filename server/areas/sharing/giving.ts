/**
 * Gives items of the library to many clients at once, and takes them back. Each area registers with `registerGiving`
 * how this works for its items.
 */
import type { Client } from '@/both/contract/clients'
import { daysAfter } from '@/both/days'
import { kindOf, type GivenKind } from '@/both/itemKinds'
import { fullName } from '@/both/people'
import { PERMISSIONS_TO_SHARE } from '@/both/permissions'
import { fieldPickerFor } from '@/both/query'
import { MOST_DAYS, repetitionText } from '@/both/repeatedDays'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { OF_CLIENTS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { permitted, professionalSide, teamOf, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { localDayOf, type LocalDay, type Planned } from '../../time/plannedDays'
import { defineBulkWork } from '../../work/bulkWork'
import { namedLike } from '../library'
import { firstDay } from './firstDay'
import { selectAudience } from './audience'
import { checkAllReached } from './missingClients'

export interface Gift {
  client: Client
  /** The professional id of the trainer who gives the item. */
  by: string
  /** The first day, such as 2027-01-31. */
  day: string
  /** Only for nutrition plans: the days on which the plan is followed, if they are already known. */
  repeatDates?: { readonly days: readonly string[]; readonly daysRepeat?: string }
  /**
   * The id of the call. If its work is repeated after a restart, clients who already have the item do not get it again.
   */
  giftId: string
}

interface GivingRules {
  /** Throws if the caller may not give the item. */
  permit?: (caller: Caller, itemId: string) => void
  /** Returns a function that gives the item to one client, or undefined if the item no longer exists. */
  give: (team: string, itemId: string) => ((gift: Gift) => void) | undefined
  /** Whether the client already has the item, and therefore does not get it again. */
  has?: (gift: Gift, itemId: string) => boolean
  /** Throws the error that the user sees if all chosen clients already have the item. Default: a general error. */
  refuseDuplicate?: () => void
  /** Returns the clients who have the item from a day on. */
  holders?: (clients: readonly Client[], itemId: string, from: LocalDay) => readonly Client[]
  /** Throws if the caller may not take the item from these clients. */
  permitTaking?: (caller: Caller, itemId: string, clientIds: readonly string[], from: Date) => void
  take?: (client: Client, itemId: string, from: LocalDay) => void
}

const rulesByKind = new Map<GivenKind, GivingRules>()
/** Registers how a kind of item is given to clients and taken back. */
export const registerGiving = (kind: GivenKind, given: GivingRules) => void rulesByKind.set(kind, given)

interface SharedGift extends Omit<Gift, 'client'> {
  kind: GivenKind
  itemId: string
  team: string
}
const giving = defineBulkWork<SharedGift, string>('giveToMany', ({ kind, itemId, team, ...shared }) => {
  const { give, has } = rulesByKind.get(kind) ?? {}
  const giveTo = give?.(team, itemId)
  return (
    giveTo &&
    (clientId => {
      const client = db.Clients.findOne(clientId)
      const gift = client && { client, ...shared }
      if (gift && !has?.(gift, itemId)) giveTo(gift)
    })
  )
})

const takingFromMany = defineBulkWork<{ kind: GivenKind; itemId: string; from: LocalDay }, string>(
  'takeFromMany',
  ({ kind, itemId, from }) =>
    clientId => {
      const client = db.Clients.findOne(clientId)
      if (client) rulesByKind.get(kind)?.take?.(client, itemId, from)
    },
)

function permitSharing(caller: Caller, kind?: GivenKind) {
  const permission = kind && PERMISSIONS_TO_SHARE[kind]
  if (permission) permitted(caller, permission)
}

/** Whether the client can get items. Clients without a trainer get nothing yet. */
const isEligible = ({ subscriptionData }: Client) => !!subscriptionData.collaboratorId?.length

const idsOf = (clients: readonly Client[]) => clients.map(({ _id }) => _id)

/**
 * Returns the days from `first` to `last` that are on the chosen weekdays. Some pages send the last day and the
 * weekdays instead of a list of days.
 */
function repeatOnWeekdays(first: string, last: string, weekDays: readonly (boolean | null | undefined)[]) {
  const all = Array.from({ length: MOST_DAYS }, (_, index) => daysAfter(first, index))
  const days = all.filter(day => day <= last && weekDays[new Date(day).getUTCDay()])
  return { days, daysRepeat: repetitionText(weekDays, last) }
}

export const methods = defineMethods({
  /** Gives an item to many clients. Returns how many get it. */
  async assignMassiveEvents(
    caller,
    { typeEvent, event, dateObject = now(), offset = 0, repeatDates, repeatValue, ...choice },
  ) {
    const kind = kindOf(typeEvent)
    const given = kind && rulesByKind.get(kind)
    const [team, itemId] = [teamOf(caller), event._id]
    permitSharing(caller, kind)
    given?.permit?.(caller, itemId)
    if (!kind || !given?.give(team, itemId)) return refuse('notFound')
    const day = firstDay(dateObject, offset)
    const { days = [day], daysRepeat, weekDaysArray = [], toDateRepeat } = repeatDates ?? {}
    const shared = {
      by: professionalSide(caller)._id,
      giftId: caller.callId,
      day,
      repeatDates:
        repeatValue && toDateRepeat
          ? repeatOnWeekdays(day, firstDay(toDateRepeat, offset), weekDaysArray)
          : repeatDates && { days, daysRepeat },
    }
    const { selectedClients, allClientsCheck, filterTags: tags, assignAndOr: andOr = 'or' } = choice
    // Without `assignAndOr`, it is unclear whether clients need one or all of the tags.
    if (tags.length > 1 && !choice.assignAndOr) refuse('unclearTags')
    const byName = allClientsCheck ? { allBut: selectedClients } : { clients: selectedClients }
    const clients = selectAudience(caller, tags.length ? { tags, andOr } : byName, isEligible)
    const receiving = clients.filter(client => !given.has?.({ client, ...shared }, itemId))
    if (!receiving.length) {
      given.refuseDuplicate?.()
      refuse('allHaveIt')
    }
    await giving.run(caller.callId, { kind, itemId, team, ...shared }, idsOf(receiving))
    return () => receiving.length
  },
  /** Returns the tags of the clients who have an item. */
  getCalEventsClients: (caller, held) => [
    ...new Set(holdersOf(caller, held).flatMap(({ tags = [] }) => tags)),
  ],
  /** Takes an item back from many clients. */
  async removeClientCalEvents(
    caller,
    { libraryEventId, date, day, type, clientsId, inverseSearch, selectedTags },
  ) {
    const selectedIds = new Set(clientsId)
    const known = db.Clients.find({ $and: [visibleClients(caller), { _id: { $in: clientsId } }] })
    if (!inverseSearch && !selectedTags.length) checkAllReached(clientsId, idsOf(known))
    const holders = holdersOf(caller, { unassignId: libraryEventId, type, date, day })
    const losing = selectedTags.length
      ? holders.filter(hasAnyTag(caller, selectedTags))
      : holders.filter(({ _id }) => selectedIds.has(_id) !== !!inverseSearch)
    const from = localDayOf(caller, { day, date })
    const ids = idsOf(losing)
    permitSharing(caller, type)
    rulesByKind.get(type)?.permitTaking?.(caller, libraryEventId, ids, date)
    if (ids.length) await takingFromMany.run(caller.callId, { kind: type, itemId: libraryEventId, from }, ids)
    return () => undefined
  },
})

interface HeldItem extends Planned {
  unassignId: string
  type: GivenKind
  _search?: string
}

function holdersOf(caller: Caller, { unassignId, type, _search = '', ...from }: HeldItem) {
  const matchesSearch = namedLike(_search)
  const clients = db.Clients.find(visibleClients(caller)).filter(client => matchesSearch(fullName(client)))
  return rulesByKind.get(type)?.holders?.(clients, unassignId, localDayOf(caller, from)) ?? []
}

function hasAnyTag(caller: Caller, tags: readonly string[]) {
  const known = db.Tags.find({ _id: { $in: [...tags] }, professionalId: teamOf(caller) })
  const names = new Set([...tags, ...known.map(({ name }) => name)])
  return ({ tags: held = [] }: Client) => held.some(tag => names.has(tag))
}

export const publications = definePublications({
  clientsMassiveUnasign(caller, { limit, selectedTags, _selectedIds, ...held }) {
    const excludedIds = new Set(_selectedIds)
    const holders = holdersOf(caller, held).filter(({ _id }) => !excludedIds.has(_id))
    const found = selectedTags.length ? holders.filter(hasAnyTag(caller, selectedTags)) : holders
    const sorted = [...found].sort((one, other) => fullName(one).localeCompare(fullName(other), 'es'))
    const { pickFields } = fieldPickerFor(OF_CLIENTS.inMenus(caller).fields)
    return {
      Clients: sorted.slice(0, limit).map(client => pickFields(client) as Client),
      counts: { clientsAllCount: found.length },
    }
  },
})
