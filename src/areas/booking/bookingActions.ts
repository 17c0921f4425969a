/**
 * The functions with which clients book a session, join its waiting list and cancel. If the session needs a voucher,
 * the client first chooses the voucher that pays.
 */
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Appointment, Slot } from '@/both/contract/appointments'
import { findRefundVoucher, isUsable } from '@/both/sessionVouchers'
import { callQuietly, Refused } from '@/core/connection'
import { go } from '@/core/routing'
import { client } from '@/core/whoAmI'
import { t } from '@/i18n'
import { closeDialog } from '@/kit/dialogs'
import { confirm, reasonOf, showSuccess } from '@/kit/messages'
import { showTab } from './bookingPage'
import { cancelPolicy } from './cancelPolicy'
import { openVoucherChoice } from './openers'
import { ownBookingOf, formatSessionTime } from './sessionState'

const bookPlace = ({ _id, date }: LiveSession, selectedVoucher?: string) =>
  callQuietly('addNewParticipantLiveSession', {
    liveSessionId: _id,
    clientId: client.value!._id,
    dateForCalEvent: date,
    selectedVoucher,
  })

/** The codes of errors that would also occur with another voucher. */
const ERRORS_WITH_ANY_VOUCHER = new Set([
  'slotTaken',
  'sessionFull',
  'sessionMoved',
  'bookingClosed',
  'notFound',
])
/** Closes the dialog for choosing a voucher if another voucher would not help. Throws the error again. */
const closeVoucherChoice = (error: unknown) => {
  if (error instanceof Refused && ERRORS_WITH_ANY_VOUCHER.has(error.code))
    void closeDialog('selectSessionVoucher')
  throw error
}

export const book = async (session: LiveSession, booked: () => void) => {
  const bookWith = async (voucherId: string) => {
    await bookPlace(session, voucherId).catch(closeVoucherChoice)
    booked()
  }
  if (session.useVoucher && !isPaidBefore(session)) return openVoucherChoice({ session, book: bookWith })
  await bookPlace(session)
  booked()
  showSuccess(t('clients.clientside.swal.SUCCESS'), t('clients.clientside.swal.SUCCESSBOOK'))
}

/**
 * Adds the client to the waiting list. If the session has a free place again, the server refuses with `placeFree`. This
 * is good news for the client, so the text of the error is shown as a success message.
 */
export const queueUp = (sessionId: string) =>
  callQuietly('addClientToLiveSessionQueue', sessionId).catch((error: unknown) => {
    if (!(error instanceof Refused && error.code === 'placeFree')) throw error
    showSuccess(reasonOf(error))
  })

/**
 * Books an hour of an appointment offer, then opens the list of the client's bookings. If the offer needs a voucher,
 * the client chooses the voucher first. `onRefused` is called if the booking fails.
 */
export const bookHour = async (
  offer: Appointment,
  { startHour: start, isPaid }: Slot,
  onRefused: () => unknown,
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
      onRefused()
      return closeVoucherChoice(error)
    })
  const booked = () => {
    showTab('bookings')
    return go('bookSessions')
  }
  if (offer.useVoucher && !isPaid) return openVoucherChoice({ session, book: bookWith, booked })
  await bookWith()
  await booked()
  const text = `${formatSessionTime(session)}. ${cancelPolicy(start, { isPaidByVoucher: isPaid })}`
  showSuccess(t('sessionTypes.SUCCESS_APPOINTMENT'), text)
}

const ownBooking = (session: LiveSession) => ownBookingOf(session, client.value?._id)
/**
 * Whether the client has already paid for this session, and then canceled too late. Booking the session again is free.
 */
export const isPaidBefore = (session: LiveSession) => !!ownBooking(session)?.lateVoucherId

const payingVoucherOf = (session: LiveSession) => {
  const { canceled, voucherId } = ownBooking(session) ?? {}
  return canceled ? undefined : voucherId
}
/** Whether a voucher pays for the client's booking. Trainers can also book clients without a voucher. */
export const isPaidByVoucher = (session: LiveSession) => !!payingVoucherOf(session)
const ownVouchers = () => client.value?.subscriptionData.sessionVouchers ?? []
/**
 * Returns the voucher that gets the session back if the client cancels in time: the voucher that has paid or, if this
 * voucher has expired, one of its renewals.
 */
const findReceiver = (session: LiveSession) =>
  ownBooking(session)?.wasLate
    ? undefined
    : findRefundVoucher(ownVouchers(), payingVoucherOf(session), new Date())

const cancelTextKey = (session: LiveSession, isFree: boolean) => {
  const isPaid = isPaidByVoucher(session)
  if (isPaid && ownBooking(session)?.wasLate) return 'CANCELTEXTSPENT'
  if (!isFree) return isPaid ? 'CANCELTEXTLIMITVOUCHER' : 'CANCELTEXTLIMIT'
  if (isPaid) return findReceiver(session) ? 'CANCELTEXTVOUCHER' : 'CANCELTEXTENDED'
  return session.useVoucher ? 'CANCELTEXTUNPAID' : 'CANCELTEXT'
}

/**
 * Cancels the client's booking after a confirmation. Returns whether the booking was canceled. `isFree` says whether
 * the client cancels in time, so that the voucher is refunded. If the deadline passes while the question is open, the
 * client is asked again, and reads that the voucher is not refunded.
 */
export const cancel = async (session: LiveSession, isFree: boolean, isFull: boolean): Promise<boolean> => {
  const receiver = isFree ? findReceiver(session) : undefined
  let isTooLate = false
  const outcome = await confirm({
    title: t('clients.clientside.swal.CANCELBOOKEDSESSIONTITLE'),
    text: t(`clients.clientside.swal.${cancelTextKey(session, isFree)}`),
    confirmLabel: t(
      isFree
        ? 'clients.clientside.swal.YESCANCELBOOKEDSESSION'
        : 'clients.clientside.swal.YESCANCELBOOKEDSESSIONLIMIT',
    ),
    action: () =>
      callQuietly('removeParticipantLiveSession', session._id, client.value!._id, isFull, !!receiver).catch(
        (error: unknown) => {
          if (!(error instanceof Refused && error.code === 'cancelsLate')) throw error
          isTooLate = true
        },
      ),
  })
  if (isTooLate) return cancel(session, false, isFull)
  if (outcome !== 'confirmed') return false
  // The voucher may have used the returned session to pay for an earlier one.
  const isBack = ownVouchers().some(voucher => voucher.id === receiver?.id && isUsable(voucher, new Date()))
  showSuccess(
    t('clients.clientside.swal.CORRECT'),
    t(`clients.clientside.swal.${isBack ? 'CANCELSUCCESSVOUCHER' : 'CANCELSUCCESS'}`),
  )
  return true
}
