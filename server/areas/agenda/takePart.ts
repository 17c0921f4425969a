/** Methods about the people of agenda items: who takes part, who has come, and which vouchers will pay. */
import { isOverLimit } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { managedClient, membersOf, teamMember, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { visibleCalendars } from './calendars'
import { datesOf, managedItem, peopleAfter } from './items'
import { permitUndoing } from './permitUndoing'
import { joinSession, leaveSession, placesToCome } from './participants'
import { isUnconfirmedAddress } from '../../mails/outbox'
import { findClients, presentClients } from '../sharing'
import { meantToTakePart } from './takingPart'
import { newlyUnpaid, priceOf } from './unpaid'
import { paidBefore } from './placePayments'

const FOUND = 20
/** The number of clients that `clientsWithoutVoucher` names. The others are only counted. */
const NAMED = 10

export const methods = defineMethods({
  assistanceSessionBooked(caller, sessionId, marks) {
    managedItem(caller, 'liveSession', sessionId)
    const cameOf = new Map(marks.map(({ clientId, assistance }) => [clientId, assistance]))
    db.LiveSessions.change(sessionId, session => {
      for (const booking of session.participantsLog ?? []) {
        const came = cameOf.get(booking.clientId)
        if (came !== undefined && !booking.canceled) booking.assistance = came
      }
    })
  },
  voucherForSession(caller, sessionId, clientId) {
    const session = bookableFor(caller, sessionId, clientId)
    const isPaid = !!paidBefore(session.participantsLog, clientId)
    return isPaid ? { isPaid, isOfNext: false } : priceOf(session, clientId)
  },
  clientsWithoutVoucher(caller, { participants, inverseSearch, clientsTag, ...asked }) {
    const { _id, seriesId, categorySession, dates: others = [] } = asked
    const stored = _id ? sessionOf(caller, _id) : undefined
    const series = _id && seriesId ? datesOf(caller, 'liveSession', _id, seriesId) : []
    const later = [...others, ...series.filter(each => each._id !== _id).map(({ date }) => date)]
    const dates = [asked.date, ...later]
    const choice = { clients: participants, allBut: inverseSearch, tags: clientsTag }
    // The stored participants have paid already, unless the session has taken no vouchers until now.
    const settled = new Set(stored?.useVoucher && !asked.forCopy ? stored.participants : [])
    const left = new Map<string, number>()
    for (const clientId of meantToTakePart(caller, choice, stored?.participants)) {
      if (settled.has(clientId)) continue
      const unpaid = newlyUnpaid(
        clientId,
        dates.map(date => ({ date, categorySession })),
      )
      if (unpaid) left.set(clientId, dates.length - unpaid)
    }
    const named = db.Clients.find({ _id: { $in: [...left.keys()].slice(0, NAMED) } })
    return {
      count: left.size,
      names: named.map(fullName),
      dates: dates.length,
      left: named.map(({ _id }) => left.get(_id)!),
    }
  },
  datesOverLimit(caller, { _id, seriesId, limit, oldParticipants, ...choice }) {
    const dates = datesOf(caller, 'liveSession', _id, seriesId) as readonly LiveSession[]
    const { participants: clients, inverseSearch: allBut, clientsTag: tags } = choice
    const stored = dates.find(date => date._id === _id)!
    const taking = meantToTakePart(caller, { clients, allBut, tags }, stored.participants)
    const concerned = dates.filter(({ date }) => date >= stored.date)
    const counts = concerned.map(
      ({ participants }) => peopleAfter(participants, oldParticipants, taking).length,
    )
    const over = counts.filter(count => isOverLimit(limit, count))
    return { dates: over.length, most: Math.max(0, ...over) }
  },
  addLiveSessionClient(caller, sessionId, clientId, undo) {
    const session = bookableFor(caller, sessionId, clientId)
    const { participants = [], participantsLog = [] } = session
    if (participants.includes(clientId)) return
    const former = undo && participantsLog.find(booking => booking.clientId === clientId)
    joinSession(sessionId, clientId, former && { former })
  },
  cancelLiveSessionClientVoucher(caller, sessionId, clientId) {
    takeOut(caller, sessionOf(caller, sessionId)._id, clientId)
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
    const found = findClients(caller, { search, filter: { orderBy: 'personalData.name', order: 1 } })
    return found
      .filter(({ _id }) => !left.has(_id))
      .slice(0, FOUND)
      .map(asParticipant)
  },
  getParticipantsEvent(caller, { clientsIds, forCopy }) {
    const clients = forCopy ? presentClients(caller, { clients: clientsIds }) : knownTo(caller, clientsIds)
    return clients.map(asParticipant)
  },
  clientsWithoutMail(caller, { clientsIds = [], sessionIds = [], ofSeries }) {
    const dates = sessionIds.flatMap(_id => {
      const { date: first, repeatSession } = sessionOf(caller, _id)
      const series = datesOf(caller, 'liveSession', _id, ofSeries && repeatSession)
      return ofSeries === 'following' ? series.filter(({ date }) => date >= first) : series
    })
    const taking = dates.flatMap(({ date, participants = [] }) => (date > now() ? participants : []))
    const clients = [...knownTo(caller, clientsIds), ...db.Clients.find({ _id: { $in: taking } })]
    const unreached = clients.filter(({ personalData: { email } }) => !email || isUnconfirmedAddress(email))
    return [...new Map(unreached.map(client => [client._id, fullName(client)])).values()]
  },
})

export function takeOut(caller: Caller, sessionId: string, clientId: string) {
  const before = db.LiveSessions.findOne(sessionId)
  if (!before?.participants?.includes(clientId)) return
  leaveSession(sessionId, clientId)
  permitUndoing(caller, before)
}

/** Returns those of the clients `asked` whom the caller looks after, or sees as participants in the agenda. */
function knownTo(caller: Caller, asked: readonly string[]): readonly Client[] {
  const own = presentClients(caller, { clients: [...asked] })
  const missing = asked.filter(id => !own.some(({ _id }) => _id === id))
  if (!missing.length) return own
  const seen = { $in: visibleCalendars(caller, membersOf(teamOf(caller))) }
  const taking = { participants: { $in: missing }, removed: { $ne: true } }
  const items = [
    ...db.LiveSessions.find({ ...taking, owner: seen }),
    ...db.Reminders.find({ ...taking, professionals: seen }),
  ]
  const met = new Set(items.flatMap(({ participants = [] }) => participants))
  const others = db.Clients.find({
    _id: { $in: missing.filter(id => met.has(id)) },
    'subscriptionData.professionalId': teamOf(caller),
  })
  return [...own, ...others]
}

const asParticipant = ({ _id, personalData: { name, surname }, imgId }: Client) => ({
  _id,
  personalData: { name, surname },
  imgId,
})

/**
 * Returns the session. Refuses if the caller may not add this client: only trainers who look after a client can add the
 * client, but everybody who manages the session can restore the place of a former participant.
 */
function bookableFor(caller: Caller, sessionId: string, clientId: string) {
  const session = sessionOf(caller, sessionId)
  if (!session.participantsLog?.some(booking => booking.clientId === clientId))
    managedClient(caller, clientId)
  return session
}

const sessionOf = (caller: Caller, sessionId: string) =>
  managedItem(caller, 'liveSession', sessionId) as LiveSession
