import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionTab } from '@/both/contract/agendaItems'
import type { Audience, Client } from '@/both/contract/clients'
import { fieldPickerFor } from '@/both/query'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../rights/caller'
import { definePublications } from '../../connection/publications'
import { selectFields, OF_CLIENTS } from '../../rights/readable'
import { teamOf, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { asSeenBy, PARTICIPANT_FIELDS, onVisibleCalendar } from './calendars'
import { clientsAwaitingVoucher } from './payWithVouchers'
import { findUnpaidSessions } from './unpaid'
import { withSeries } from './items'
import { bySearch, sortClients, audienceSelector, NOT_ARCHIVED } from '../sharing'

const NOT_REMOVED = { removed: { $ne: true } }

/** The maximum number of unpaid sessions that are shown for a client. Clients who always pay in cash have many more. */
const MOST_UNPAID = 20
const UNPAID_FIELDS = { ...selectFields(['title', 'date', 'duration', 'owner']), sort: { date: 1 } } as const

const idsOf = ({ participants = [], participantsLog = [] }: LiveSession, tab: 'booked' | 'canceled') =>
  tab === 'booked'
    ? participants
    : participantsLog
        .filter(({ clientId, canceled }) => canceled && !participants.includes(clientId))
        .map(({ clientId }) => clientId)

/** Selects all clients who may book the session, whether they have a place or not. */
const audienceOf = (caller: Caller, { tags = 'public', tagsLogic }: LiveSession): Selector => ({
  $and: [
    visibleClients(caller),
    NOT_ARCHIVED,
    audienceSelector(
      teamOf(caller),
      tags === 'public' ? { allBut: [] } : { tags: [...tags], andOr: tagsLogic ?? 'and' },
    ),
  ],
})

const selectorOf = (caller: Caller, session: LiveSession, tab: SessionTab): Selector => {
  if (tab === 'all') return audienceOf(caller, session)
  const ofTeam = { 'subscriptionData.professionalId': teamOf(caller) }
  return tab === 'queue'
    ? { ...ofTeam, userId: { $in: session.clientsQueue ?? [] } }
    : { ...ofTeam, _id: { $in: idsOf(session, tab) } }
}

/** Sorts the waiting list: the client who has waited longest comes first. */
const sortByWaitingTime = (clients: readonly Client[], { clientsQueue = [] }: LiveSession) => {
  const waiting = db.Clients.find({ userId: { $in: clientsQueue } }, { fields: { userId: 1 } })
  const turns = new Map(waiting.map(({ _id, userId }) => [_id, clientsQueue.indexOf(userId!)]))
  return clients.toSorted((one, other) => turns.get(one._id)! - turns.get(other._id)!)
}
const { pickFields } = fieldPickerFor(OF_CLIENTS.inGroups.fields)
/** Removes all fields except name and picture from the clients of colleagues. */
function hideForeignFields(caller: Caller, clients: readonly Client[]) {
  const selector = { _id: { $in: clients.map(({ _id }) => _id) } }
  const own = db.Clients.find({ $and: [visibleClients(caller), selector] }, { fields: { _id: 1 } })
  const ownIds = new Set(own.map(({ _id }) => _id))
  const subscriptionData = { professionalId: teamOf(caller) }
  return clients.map(client =>
    ownIds.has(client._id) ? client : { ...(pickFields(client) as Client), subscriptionData },
  )
}

const sortByName = (clients: readonly Client[]) =>
  sortClients(clients, { orderBy: 'personalData.name', order: 1 })

export const publications = definePublications({
  agendaItemById(caller, { calEventProf, reminder, privateEvent }) {
    const isVisible = onVisibleCalendar(caller)
    const own = caller.professional?._id
    return {
      CalEventsProf: calEventProf
        ? db.CalEventsProf.find({
            _id: calEventProf,
            ...NOT_REMOVED,
            $or: [{ owner: isVisible }, { participants: isVisible }],
          }).map(withSeries(caller, 'calEventProf'))
        : [],
      Reminders: reminder
        ? db.Reminders.find({ _id: reminder, ...NOT_REMOVED, professionals: isVisible }).map(
            withSeries(caller, 'reminder'),
          )
        : [],
      PrivateEvents: privateEvent
        ? db.PrivateEvents.find({ _id: privateEvent, ...NOT_REMOVED, owner: isVisible }).map(event =>
            withSeries(caller, 'privateEvent')(asSeenBy(own, event)),
          )
        : [],
    }
  },
  clientsAssignedSessions(caller, limit, search, tab, _id) {
    const session = db.LiveSessions.findOne({ _id, ...NOT_REMOVED, owner: onVisibleCalendar(caller) })
    if (!session) return {}
    const count = (of: SessionTab) => db.Clients.count(selectorOf(caller, session, of))
    const matching = db.Clients.find(selectorOf(caller, session, tab), PARTICIPANT_FIELDS).filter(
      bySearch(caller, search),
    )
    const sorted = tab === 'queue' ? sortByWaitingTime(matching, session) : sortByName(matching)
    return {
      Clients: hideForeignFields(caller, sorted.slice(0, limit)),
      counts: {
        clientsAllCount: sorted.length,
        booked: count('booked'),
        queue: count('queue'),
        canceled: count('canceled'),
        all: count('all'),
      },
    }
  },
  clientsWithUnpaidPlace(caller, _id, clientIds) {
    const session = db.LiveSessions.findOne({ _id, ...NOT_REMOVED, owner: onVisibleCalendar(caller) })
    const waiting = new Set(session && clientsAwaitingVoucher(session))
    const isUnpaid = (clientId: string) =>
      waiting.has(clientId) && findUnpaidSessions(clientId).some(each => each._id === _id)
    const unpaid = db.Clients.find({ _id: { $in: clientIds.filter(isUnpaid) } }, PARTICIPANT_FIELDS)
    return { Clients: hideForeignFields(caller, unpaid) }
  },
  unpaidSessionsOf(caller, clientId) {
    const [client] = db.Clients.find({ ...visibleClients(caller), _id: clientId }, PARTICIPANT_FIELDS)
    if (!client) return {}
    const [first, ...later] = findUnpaidSessions(clientId).map(({ _id }) => _id)
    const shown = first ? [first, ...later.slice(1 - MOST_UNPAID)] : []
    return { LiveSessions: db.LiveSessions.find({ _id: { $in: shown } }, UNPAID_FIELDS) }
  },
  clientsAssignedReminder(caller, limit, _id) {
    const reminder = db.Reminders.findOne({ _id, ...NOT_REMOVED, professionals: onVisibleCalendar(caller) })
    if (!reminder) return {}
    const { participants = [], inverseSearch, clientsTag } = reminder
    const selectorFor = (audience: Audience) => audienceSelector(teamOf(caller), audience)
    const isNamed = selectorFor(inverseSearch ? { allBut: participants } : { clients: participants })
    const isTagged = selectorFor({ tags: clientsTag ?? [], andOr: 'or' })
    const sorted = sortByName(
      db.Clients.find(
        {
          'subscriptionData.professionalId': teamOf(caller),
          ...NOT_ARCHIVED,
          $or: [isNamed, isTagged],
        },
        PARTICIPANT_FIELDS,
      ),
    )
    return {
      Clients: hideForeignFields(caller, sorted.slice(0, limit)),
      counts: { clientsAllCount: sorted.length },
    }
  },
})
