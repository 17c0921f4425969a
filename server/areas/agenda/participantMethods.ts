/** Methods about the people of agenda items: who takes part, who has come, and which vouchers will pay. */
import { isOverLimit } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { managedClient, membersOf, teamMember, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { visibleCalendars } from './calendars'
import { itemsToChange, managedItem, applyPeopleEdit } from './items'
import { permitPastChange } from './permitPastChange'
import { joinSession, leaveSession, participantsOfCopy, placesToCome } from './participants'
import { getsMail } from '../../mails/letter'
import { findClients, presentClients } from '../sharing'
import { findChosenClients } from './chosenClients'
import { countNewlyUnpaid, findPayment } from './unpaid'
import { findKeptPayment } from './placePayments'

const FOUND = 20
/** The largest number of names that `clientsWithoutVoucher` returns. Other clients are only counted. */
const NAMED = 10

export const methods = defineMethods({
  assistanceSessionBooked(caller, sessionId, marks) {
    managedItem(caller, 'liveSession', sessionId)
    const attendance = new Map(marks.map(({ clientId, assistance }) => [clientId, assistance]))
    db.LiveSessions.change(sessionId, session => {
      for (const booking of session.participantsLog ?? []) {
        const hasCome = attendance.get(booking.clientId)
        if (hasCome !== undefined && !booking.canceled) booking.assistance = hasCome
      }
    })
  },
  voucherForSession(caller, sessionId, clientId) {
    const session = sessionToAddTo(caller, sessionId, clientId)
    const isPaid = !!findKeptPayment(session.participantsLog, clientId)
    return isPaid ? { isPaid, isOfNext: false } : findPayment(session, clientId)
  },
  clientsWithoutVoucher(caller, { participants, inverseSearch, clientsTag, ...query }) {
    const { _id, seriesId, categorySession, dates: others = [] } = query
    const stored = _id ? sessionOf(caller, _id) : undefined
    const following =
      _id && seriesId ? sessionsToEdit(caller, _id, seriesId).filter(each => each._id !== _id) : []
    // If a stored session takes vouchers, its participants have already paid. They have not paid for a copy.
    const findPayers = (session?: LiveSession) => new Set(session?.useVoucher ? session.participants : [])
    const dates = [
      ...[query.date, ...others].map(date => ({ date, payers: findPayers() })),
      ...following.map(session => ({ date: session.date, payers: findPayers(session) })),
    ]
    const choice = { clients: participants, allBut: inverseSearch, tags: clientsTag }
    const alreadyPaid = findPayers(query.forCopy ? undefined : stored)
    const participantsBefore = stored && query.forCopy ? participantsOfCopy(stored) : stored?.participants
    const payableDates = new Map<string, number>()
    for (const clientId of findChosenClients(caller, choice, participantsBefore)) {
      if (alreadyPaid.has(clientId)) continue
      const datesToPay = dates.filter(({ payers }) => !payers.has(clientId))
      const unpaid = countNewlyUnpaid(
        clientId,
        datesToPay.map(({ date }) => ({ date, categorySession })),
      )
      if (unpaid) payableDates.set(clientId, dates.length - unpaid)
    }
    const named = db.Clients.find({ _id: { $in: [...payableDates.keys()].slice(0, NAMED) } })
    return {
      count: payableDates.size,
      names: named.map(fullName),
      dates: dates.length,
      left: named.map(({ _id }) => payableDates.get(_id)!),
    }
  },
  datesOverLimit(caller, { _id, seriesId, limit, oldParticipants, ...choice }) {
    const dates = sessionsToEdit(caller, _id, seriesId)
    const { participants: clients, inverseSearch: allBut, clientsTag: tags } = choice
    const stored = dates.find(date => date._id === _id)!
    const chosenIds = findChosenClients(caller, { clients, allBut, tags }, stored.participants)
    // If the user has not changed the limit, the other dates keep their own limits.
    const isNewLimit = Number(limit) !== Number(stored.limit ?? 0)
    const datesOverLimit = dates
      .map(date => ({
        places: Number((isNewLimit ? limit : date.limit) ?? 0),
        count: applyPeopleEdit(date.participants, oldParticipants, chosenIds).length,
      }))
      .filter(({ places, count }) => isOverLimit(places, count))
    const [fullest] = datesOverLimit.toSorted((one, other) => other.count - one.count)
    return { dates: datesOverLimit.length, most: fullest?.count ?? 0, limit: fullest?.places }
  },
  addLiveSessionClient(caller, sessionId, clientId, undo) {
    const session = sessionToAddTo(caller, sessionId, clientId)
    const { participants = [], participantsLog = [] } = session
    if (participants.includes(clientId)) return
    const former = undo && participantsLog.find(booking => booking.clientId === clientId)
    joinSession(sessionId, clientId, former && { former })
  },
  cancelLiveSessionClientVoucher(caller, sessionId, clientId) {
    removeParticipant(caller, sessionOf(caller, sessionId)._id, clientId)
  },
  countPlacesToCome: (caller, clientId) => placesToCome(managedClient(caller, clientId)._id).length,
  addReminder(caller, reminderId, personId, type) {
    managedItem(caller, 'reminder', reminderId)
    const list = type === 'client' ? 'participants' : 'professionals'
    const { _id } = type === 'client' ? managedClient(caller, personId) : teamMember(teamOf(caller), personId)
    db.Reminders.change(reminderId, reminder => {
      // With `inverseSearch`, the list contains the clients who are not reminded.
      const rest = (reminder[list] ?? []).filter(id => id !== _id)
      reminder[list] = type === 'client' && reminder.inverseSearch ? rest : [...rest, _id]
    })
  },
  addMeetingToCol(caller, meetingId, memberId) {
    const { owner } = managedItem(caller, 'calEventProf', meetingId)
    const { _id } = teamMember(teamOf(caller), memberId)
    if (_id === owner) return
    db.CalEventsProf.change(meetingId, meeting => {
      meeting.participants = [...new Set([...(meeting.participants ?? []), _id])]
    })
  },
  getClientsInfo(caller, search, without) {
    const left = new Set(without)
    const matching = findClients(caller, { search, filter: { orderBy: 'personalData.name', order: 1 } })
    return matching
      .filter(({ _id }) => !left.has(_id))
      .slice(0, FOUND)
      .map(asParticipant)
  },
  getParticipantsEvent(caller, { clientsIds, forCopy }) {
    const clients = forCopy
      ? presentClients(caller, { clients: clientsIds })
      : findKnownClients(caller, clientsIds)
    return clients.map(asParticipant)
  },
  clientsWithoutMail(caller, { clientsIds = [], sessionIds = [], ofSeries }) {
    const dates = sessionIds.flatMap(_id => {
      const { repeatSession } = sessionOf(caller, _id)
      return ofSeries === 'following'
        ? sessionsToEdit(caller, _id, repeatSession)
        : itemsToChange(caller, 'liveSession', _id, ofSeries && repeatSession)
    })
    const participants = dates.flatMap(({ date, participants = [] }) => (date > now() ? participants : []))
    const clients = [
      ...findKnownClients(caller, clientsIds),
      ...db.Clients.find({ _id: { $in: participants } }),
    ]
    const unreached = clients.filter(client => !getsMail(client))
    return [...new Map(unreached.map(client => [client._id, fullName(client)])).values()]
  },
})

/** Returns the session and, with `seriesId`, the following dates of its series. They are edited together. */
function sessionsToEdit(caller: Caller, _id: string, seriesId?: string) {
  const { date: first } = sessionOf(caller, _id)
  const dates = itemsToChange(caller, 'liveSession', _id, seriesId) as readonly LiveSession[]
  return dates.filter(({ date }) => date >= first)
}

export function removeParticipant(caller: Caller, sessionId: string, clientId: string) {
  const before = db.LiveSessions.findOne(sessionId)
  if (!before?.participants?.includes(clientId)) return
  leaveSession(sessionId, clientId)
  permitPastChange(caller, before)
}

/** Returns the clients with these ids whom the caller looks after, or can see as participants in the agenda. */
function findKnownClients(caller: Caller, clientIds: readonly string[]): readonly Client[] {
  const own = presentClients(caller, { clients: [...clientIds] })
  const missing = clientIds.filter(id => !own.some(({ _id }) => _id === id))
  if (!missing.length) return own
  const seen = { $in: visibleCalendars(caller, membersOf(teamOf(caller))) }
  const withMissing = { participants: { $in: missing }, removed: { $ne: true } }
  const items = [
    ...db.LiveSessions.find({ ...withMissing, owner: seen }),
    ...db.Reminders.find({ ...withMissing, professionals: seen }),
  ]
  const participantIds = new Set(items.flatMap(({ participants = [] }) => participants))
  const others = db.Clients.find(
    {
      _id: { $in: missing.filter(id => participantIds.has(id)) },
      'subscriptionData.professionalId': teamOf(caller),
    },
    { fields: { tags: 0 } },
  )
  return [...own, ...others]
}

const asParticipant = ({ _id, personalData: { name, surname }, imgId, tags }: Client) => ({
  _id,
  personalData: { name, surname },
  imgId,
  tags,
})

/**
 * Returns the session, or throws if the caller may not add this client. New participants must be clients whom the
 * caller looks after. Former participants can be added again by everybody who manages the session.
 */
function sessionToAddTo(caller: Caller, sessionId: string, clientId: string) {
  const session = sessionOf(caller, sessionId)
  if (!session.participantsLog?.some(booking => booking.clientId === clientId))
    managedClient(caller, clientId)
  return session
}

const sessionOf = (caller: Caller, sessionId: string) =>
  managedItem(caller, 'liveSession', sessionId) as LiveSession
