import { canBook, canCancel, isFull } from '@/both/bookingLimits'
import type { Client } from '@/both/contract/clients'
import type { LiveSession } from '@/both/contract/liveSessions'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { inTeam, ownClient } from '../../rights/rights'
import { db } from '../../store/store'
import { addSessions, joinSession, leaveSession, findKeptPayment } from '../agenda'
import { bookSlot } from './bookSlot'
import { clientOf, findShownSession } from './openSessions'
import { chosenVoucher } from './chosenVoucher'

export const methods = defineMethods({
  createMeeting(caller, session, others) {
    if (caller.role !== 'client') return addSessions(caller, session, others)
    const { _appointment: offerId, _dateTime: start, _selectedVoucher: voucherId } = session
    return bookSlot(caller, { offerId, start, voucherId })
  },
  getOwnerInfo(caller, { _owner }) {
    const { professionalId } = clientOf(caller).subscriptionData
    const owner = db.Professionals.findOne({ ...inTeam(professionalId), _id: _owner })
    if (!owner) return refuse('notFound')
    const { name, surname, images } = owner.personalData ?? {}
    return { _id: owner._id, personalData: { name, surname }, imgId: images?.profileId }
  },
  addNewParticipantLiveSession(caller, { liveSessionId, clientId, dateForCalEvent, selectedVoucher }) {
    const client = ownClient(caller, clientId)
    const session = findShownSession(client, liveSessionId)
    if (session.participants?.includes(clientId)) return undefined
    if (dateForCalEvent && dateForCalEvent.getTime() !== session.date.getTime()) refuse('sessionMoved')
    refuseClosed(client, session)
    if (isFull(session)) refuse('sessionFull')
    const isPaid = !!findKeptPayment(db.LiveSessions.findOne(liveSessionId)!.participantsLog, clientId)
    const voucher =
      session.useVoucher && !isPaid ? chosenVoucher(client, session, selectedVoucher) : undefined
    joinSession(liveSessionId, clientId, { bookedBy: 'client', voucherId: voucher?.id })
    return voucher && { id: voucher.id, name: voucher.name }
  },
  removeParticipantLiveSession(caller, sessionId, clientId, _isFull, voucherBack) {
    const client = ownClient(caller, clientId)
    const session = findShownSession(client, sessionId)
    if (!session.participants?.includes(clientId)) return
    if (!session.public) refuse('trainerCancels')
    if (session.date < now()) refuse('sessionBegun')
    const own = session.participantsLog?.find(booking => booking.clientId === clientId)
    const isLate = !!own?.wasLate || !canCancel(businessOf(client), session, now(), own)
    // `voucherBack`: the client expects that the voucher gets the used session back. `useVoucher` is not checked here,
    // because the trainer may have changed this setting after the payment.
    if (isLate && voucherBack && own?.voucherId) refuse('cancelsLate')
    leaveSession(sessionId, clientId, { isLate })
  },
  addClientToLiveSessionQueue(caller, sessionId) {
    const client = clientOf(caller)
    const session = findShownSession(client, sessionId)
    if (session.participants?.includes(client._id) || session.clientsQueue?.includes(client.userId!)) return
    refuseClosed(client, session)
    if (!isFull(session)) refuse('placeFree')
    db.LiveSessions.change(sessionId, session => {
      session.clientsQueue = [...(session.clientsQueue ?? []), client.userId!]
    })
  },
  removeClientOfLiveSessionQueue(caller, sessionId) {
    const client = clientOf(caller)
    if (!findShownSession(client, sessionId).clientsQueue?.includes(client.userId!)) return
    db.LiveSessions.change(sessionId, session => {
      session.clientsQueue = session.clientsQueue?.filter(userId => userId !== client.userId)
    })
  },
})

function refuseClosed(client: Client, session: LiveSession) {
  if (!canBook(businessOf(client), session, now())) refuse('bookingClosed')
}

const businessOf = ({ subscriptionData }: Client) =>
  db.Professionals.findOne(subscriptionData.professionalId) ?? {}
