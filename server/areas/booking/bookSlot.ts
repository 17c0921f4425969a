import type { LiveSession } from '@/both/contract/liveSessions'
import { linkOf } from '@/both/offers'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { moveKeptPayment, setParticipants, updateCalendars } from '../agenda'
import { findFormerBookings, openOffer, slotsBetween } from './offers'
import { clientOf } from './openSessions'
import { chosenVoucher } from './chosenVoucher'

interface SlotBooking {
  offerId?: string
  start: Date
  voucherId?: string
}

/** Books an hour from an offer: creates a session for this client alone. Throws if the hour is no longer free. */
export function bookSlot(caller: Caller, { offerId = '', start, voucherId }: SlotBooking) {
  const client = clientOf(caller)
  const offer = openOffer(client, offerId)
  const isFree = slotsBetween(offer, start, new Date(start.getTime() + 1)).length > 0
  if (!isFree) refuse('slotTaken')
  const paid = moveKeptPayment(findFormerBookings(client, offer, start), client._id)
  const { title, details, sessionType, categorySession, location, image } = offer
  const session: LiveSession = {
    title,
    details,
    sessionType,
    categorySession,
    location,
    image,
    ...linkOf(offer),
    _id: caller.newId(),
    owner: offer.owner,
    date: start,
    duration: offer.duration.number,
    public: true,
    limit: 1,
    useVoucher: !!offer.useVoucher,
    tags: offer.tags,
    tagsLogic: offer.tagsLogic,
    fromAppointment: offer._id,
    removed: false,
    createdAt: now(),
    updatedAt: now(),
  }
  const voucher = offer.useVoucher && !paid ? chosenVoucher(client, session, voucherId) : undefined
  setParticipants(session, [client._id], { bookedBy: 'client', voucherId: voucher?.id, paid })
  db.LiveSessions.insert(session)
  updateCalendars(session._id)
  return session._id
}
