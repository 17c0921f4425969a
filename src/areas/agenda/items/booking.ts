import type { PriceOfPlace } from '@/both/contract/agendaItems'
import type { LiveSession } from '@/both/contract/liveSessions'
import { cancellationEnds } from '@/both/bookingLimits'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import { callQuietly } from '@/core/connection'
import { formatHour, formatDayInText } from '@/core/helpers/dateTime'
import { business } from '@/core/whoAmI'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import { clientsWithoutMailText } from './clientsWithoutMail'

export type BookingClient = Pick<Client, '_id' | 'personalData'> & Partial<Pick<Client, 'subscriptionData'>>
type Business = Pick<Professional, 'bookingPreferences'>

/**
 * Returns the time until which the client can cancel. Undefined if this time has passed, if there is no limit, or if
 * clients cannot book the session: then only the team can cancel.
 */
const deadlineOf = (settings: Business, session: LiveSession, now: Date) => {
  const end = session.public ? cancellationEnds(settings, session.date) : undefined
  return end && end > now ? { day: formatDayInText(end), hour: formatHour(end) } : undefined
}

const placesLeftText = ({ limit, participants = [] }: LiveSession) => {
  const places = Number(limit) || Infinity
  if (participants.length >= places) return ` ${t('modals.viewevent.LIMITPLACESOVER')}`
  return participants.length === places - 1 ? ` ${t('modals.viewevent.CONTINUE')}` : ''
}

/**
 * Returns the sentence that says which voucher pays for the place. If `price` is undefined, the sentence only says that
 * the session needs a voucher.
 */
const priceText = ({ useVoucher }: LiveSession, price?: PriceOfPlace) => {
  if (!useVoucher) return ''
  if (!price) return ` ${t('modals.viewevent.TAKESVOUCHER')}`
  const { voucher, isOfNext, isPaid } = price
  if (isPaid) return ` ${t('modals.viewevent.PAIDBEFORE')}`
  if (voucher !== undefined)
    return ` ${t('modals.viewevent.PAIDBY', { voucher: voucher || t('modals.addsessionvoucher.DUMMYNAME') })}`
  return ` ${t(isOfNext ? 'modals.viewevent.PAIDBYNEXT' : 'modals.viewevent.NOVOUCHER')}`
}

/**
 * The question before a client is booked. Says until when the client can cancel, which voucher pays, and whether all
 * places will be taken.
 */
export const bookingText = (
  session: LiveSession,
  client: BookingClient,
  settings: Business = {},
  now = new Date(),
  price?: PriceOfPlace,
) => {
  const name = fullName(client)
  const deadline = deadlineOf(settings, session, now)
  const text = deadline
    ? t('modals.viewevent.BOOKSESSIONLIMIT', { name, ...deadline })
    : t('modals.viewevent.BOOKSESSION2', { name })
  return text + priceText(session, price) + placesLeftText(session)
}

/** The question before a booking is canceled. Says whether the client's voucher is refunded. */
export const cancellingText = (
  session: LiveSession,
  client: BookingClient,
  settings: Business = {},
  now = new Date(),
) => {
  const name = fullName(client)
  const booking = session.participantsLog?.find(({ clientId }) => clientId === client._id)
  // Canceling refunds the client's voucher. There is nothing to refund if no voucher has paid for the place, or if the
  // client had canceled too late and the team has booked the client again.
  const wasSpent = booking?.wasLate && booking.bookedBy === 'professional'
  const isPaid = booking ? !!booking.voucherId : session.useVoucher
  if (!isPaid || wasSpent) return t('modals.viewevent.CANCELSESSIONNORMAL', { name })
  if (booking?.bookedBy === 'client') {
    const deadline = deadlineOf(settings, session, now)
    return deadline
      ? t('modals.viewevent.CANCELSESSIONLIMIT', { name, ...deadline })
      : t('modals.viewevent.CANCELSESSIONCLIENT', { name })
  }
  if (!booking?.bookedBy) return ''
  const isNew = client.subscriptionData?.pendingInvitation
  return t(isNew ? 'modals.viewevent.CANCELSESSIONNOACCESS' : 'modals.viewevent.CANCELSESSION', { name })
}

/** Says that the client gets a mail about the change, or that the trainer has to inform the client. */
const notificationText = async (clientId: string) =>
  (await clientsWithoutMailText({ clientsIds: [clientId] })) || ` ${t('modals.viewevent.TOLDBYMAIL')}`

/** Says that a client would lose `count` booked sessions, and how the client is informed. Empty if `count` is 0. */
export const lostPlacesText = async (clientId: string, count: number) =>
  count
    ? t('clients.clientside.planification.LOSESPLACES', { count }) + (await notificationText(clientId))
    : ''

/** Adds to the text how the client is informed. Clients are not informed about sessions in the past. */
const withNotificationText = async (text: string, { date }: LiveSession, { _id }: BookingClient) =>
  date > new Date() ? (text + (await notificationText(_id))).trim() : text

/**
 * Books a place for the client after a confirmation. Returns whether the place was booked. `undo` restores a booking
 * that was just canceled, with the same payment.
 */
export const askAndBook = async (session: LiveSession, client: BookingClient, undo?: 'undo') => {
  const price =
    session.useVoucher && !undo
      ? await callQuietly('voucherForSession', session._id, client._id).catch(() => undefined)
      : undefined
  const text = bookingText(session, client, business.value, new Date(), price)
  const answer = await confirm({
    title: t('modals.viewevent.ASKCONFIRMBOOKED'),
    text: await withNotificationText(text, session, client),
    confirmLabel: t('modals.viewevent.CONFIRMBOOKED'),
    harmless: true,
    action: () => callQuietly('addLiveSessionClient', session._id, client._id, undo),
  })
  return answer === 'confirmed'
}

export const cancellationQuestion = async (session: LiveSession, client: BookingClient) => ({
  title: t('modals.viewevent.ASKCANCEL'),
  text: await withNotificationText(cancellingText(session, client, business.value), session, client),
  confirmLabel: t('clients.clientside.CANCELBOOKING'),
})

/** Cancels the booking after a confirmation. Returns whether the booking was canceled. */
export const askAndCancel = async (session: LiveSession, client: BookingClient) =>
  (await confirm({
    ...(await cancellationQuestion(session, client)),
    harmless: true,
    action: () => callQuietly('cancelLiveSessionClientVoucher', session._id, client._id),
  })) === 'confirmed'
