/**
 * What clients can do with sessions: book, join the waiting list and cancel. If the session takes vouchers, booking
 * first asks which voucher pays.
 */
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Appointment, Slot } from '@/both/contract/appointments'
import { findRefundVoucher } from '@/both/sessionVouchers'
import { callQuietly, Refused } from '@/core/connection'
import { go } from '@/core/routing'
import { client } from '@/core/whoAmI'
import { t } from '@/i18n'
import { closeDialog } from '@/kit/dialogs'
import { askAndDo, reasonOf, showSuccess } from '@/kit/messages'
import { showTab } from './bookable'
import { cancelPolicy } from './cancelPolicy'
import { openVoucherChoice } from './openers'
import { ownBookingOf, timeInWords } from './sessionState'

const bookPlace = ({ _id, date }: LiveSession, selectedVoucher?: string) =>
  callQuietly('addNewParticipantLiveSession', {
    liveSessionId: _id,
    clientId: client.value!._id,
    dateForCalEvent: date,
    selectedVoucher,
  })

/** With these errors, another voucher would not help. Closes the dialog that chooses it, and passes the error on. */
const HOPELESS = new Set(['slotTaken', 'sessionFull', 'sessionMoved', 'bookingClosed', 'notFound'])
const leaveHopelessChoice = (error: unknown) => {
  if (error instanceof Refused && HOPELESS.has(error.code)) void closeDialog('selectSessionVoucher')
  throw error
}

export const book = async (session: LiveSession, booked: () => void) => {
  const bookWith = async (voucherId: string) => {
    await bookPlace(session, voucherId).catch(leaveHopelessChoice)
    booked()
  }
  if (session.useVoucher && !isPaidBefore(session)) return openVoucherChoice({ session, book: bookWith })
  await bookPlace(session)
  booked()
  showSuccess(t('clients.clientside.swal.SUCCESS'), t('clients.clientside.swal.SUCCESSBOOK'))
}

/**
 * Puts the client on the waiting list. If a place has become free meanwhile, the server refuses, which is good news:
 * its message is shown as a success.
 */
export const queueUp = (sessionId: string) =>
  callQuietly('addClientToLiveSessionQueue', sessionId).catch((error: unknown) => {
    if (!(error instanceof Refused && error.code === 'placeFree')) throw error
    showSuccess(reasonOf(error))
  })

/**
 * Books an hour of an offer, after the client has chosen a voucher if one has to pay. Then opens the client's bookings.
 * `refused` is called if the server refuses the booking.
 */
export const bookHour = async (
  offer: Appointment,
  { startHour: start, isPaid }: Slot,
  refused: () => unknown,
) => {
  const { title, sessionType, categorySession, tags } = offer
  const session = { date: start, duration: offer.duration.number, categorySession }
  const bookWith = (_selectedVoucher?: string) =>
    callQuietly('createMeeting', {
      _appointment: offer._id,
      _selectedVoucher,
      _tagsSelected: tags,
      _liveSessionPayload: {
        title,
        sessionType,
        categorySession: { _id: categorySession!._id },
        duration: session.duration,
      },
      _dateForCalEvent: start,
      _dateTime: start,
    }).catch((error: unknown) => {
      refused()
      return leaveHopelessChoice(error)
    })
  const booked = () => {
    showTab('bookings')
    return go('bookSessions')
  }
  if (offer.useVoucher && !isPaid) return openVoucherChoice({ session, book: bookWith, booked })
  await bookWith()
  await booked()
  const text = `${timeInWords(session)}. ${cancelPolicy(start, { isPaidByVoucher: isPaid })}`
  showSuccess(t('sessionTypes.SUCCESS_APPOINTMENT'), text)
}

const ownBooking = (session: LiveSession) => ownBookingOf(session, client.value?._id)
/** The client cancelled this place too late, so the voucher has paid for it. Booking it again costs nothing. */
export const isPaidBefore = (session: LiveSession) => !!ownBooking(session)?.lateVoucherId

const payerOf = (session: LiveSession) => {
  const { canceled, voucherId } = ownBooking(session) ?? {}
  return canceled ? undefined : voucherId
}
/** False if the trainer booked the place for the client without a voucher. */
export const isPaidByVoucher = (session: LiveSession) => !!payerOf(session)
/** The voucher may have ended since, without a renewal that could get the session back. */
const canBeGivenBack = (session: LiveSession) =>
  !ownBooking(session)?.wasLate &&
  !!findRefundVoucher(client.value?.subscriptionData.sessionVouchers ?? [], payerOf(session), new Date())

const whatFollows = (session: LiveSession, isFree: boolean) => {
  const isPaid = isPaidByVoucher(session)
  if (isPaid && ownBooking(session)?.wasLate) return 'CANCELTEXTSPENT'
  if (!isFree) return isPaid ? 'CANCELTEXTLIMITVOUCHER' : 'CANCELTEXTLIMIT'
  if (isPaid) return canBeGivenBack(session) ? 'CANCELTEXTVOUCHER' : 'CANCELTEXTENDED'
  return session.useVoucher ? 'CANCELTEXTUNPAID' : 'CANCELTEXT'
}

/**
 * Asks, then cancels the booking. `isFree`: the client is in time, so the voucher gets the session back. Returns
 * whether the booking was cancelled.
 */
export const cancel = async (session: LiveSession, isFree: boolean, isFull: boolean) => {
  const isGivenBack = isFree && isPaidByVoucher(session) && canBeGivenBack(session)
  return askAndDo({
    title: t('clients.clientside.swal.CANCELBOOKEDSESSIONTITLE'),
    text: t(`clients.clientside.swal.${whatFollows(session, isFree)}`),
    confirmLabel: t(
      isFree
        ? 'clients.clientside.swal.YESCANCELBOOKEDSESSION'
        : 'clients.clientside.swal.YESCANCELBOOKEDSESSIONLIMIT',
    ),
    action: () =>
      callQuietly('removeParticipantLiveSession', session._id, client.value!._id, isFull, isGivenBack),
    success: {
      title: t('clients.clientside.swal.CORRECT'),
      text: t(`clients.clientside.swal.${isGivenBack ? 'CANCELSUCCESSVOUCHER' : 'CANCELSUCCESS'}`),
    },
  })
}
