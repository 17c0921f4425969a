/**
 * Decides what a client can do with a session at a given time. `situationOf` collects the facts, and `mainActionOf`
 * selects the action of the main button.
 */
import { canBook, canCancel, endOfSession, isFull, isOver } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Professional } from '@/both/contract/core'
import { formatHour, formatLongDay } from '@/core/helpers/dateTime'
import { webAddress } from '@/core/helpers/webAddress'

const MINUTE = 60_000
/** Formats a time as "jueves, 24 dic 2026 · 09:00–10:00". The word joiners (`\u2060`) keep the hours on one line. */
export const formatSessionTime = (time: Pick<LiveSession, 'date' | 'duration'>) =>
  `${formatLongDay(time.date)} · ${formatHour(time.date)}\u2060–\u2060${formatHour(endOfSession(time))}`

type TimeStatus = 'FUTURE' | 'ABOUTSTART' | 'CURRENTLY' | 'PAST'
const timeStatusOf = (session: LiveSession, now: Date): TimeStatus => {
  if (isOver(session, now)) return 'PAST'
  if (now >= session.date) return 'CURRENTLY'
  return now.getTime() >= session.date.getTime() - 5 * MINUTE ? 'ABOUTSTART' : 'FUTURE'
}

export const isUpcoming = (status: TimeStatus) => status === 'FUTURE' || status === 'ABOUTSTART'

interface Viewer {
  clientId: string
  userId?: string
  business: Pick<Professional, 'bookingPreferences'>
}

export const ownBookingOf = ({ participantsLog = [] }: LiveSession, clientId?: string) =>
  participantsLog.find(booking => booking.clientId === clientId)

/**
 * Whether the client can cancel free of charge until the session starts. False if the client has already lost the
 * voucher by canceling too late.
 */
const isFreeToLeave = (own: ReturnType<typeof ownBookingOf>) => !!own?.isFreeToLeave && !own.wasLate

/** The state of a session for a client at the given time. */
export const situationOf = (session: LiveSession, { clientId, userId, business }: Viewer, now: Date) => ({
  status: timeStatusOf(session, now),
  isPublic: !!session.public,
  isParticipant: !!session.participants?.includes(clientId),
  isWaiting: !!userId && !!session.clientsQueue?.includes(userId),
  isFull: isFull(session),
  canBook: canBook(business, session, now),
  /**
   * Whether canceling is free of charge at the given time. `isFreeToLeave`: whether canceling is free until the start.
   */
  canCancel: canCancel(business, session, now, ownBookingOf(session, clientId)),
  isFreeToLeave: isFreeToLeave(ownBookingOf(session, clientId)),
  /** The link of an online session. */
  link: session.sessionType === 'face2face' ? undefined : webAddress(session.joinURL),
})
export type Situation = ReturnType<typeof situationOf>

/** The action of the main button. */
export type SessionAction = 'join' | 'value' | 'cancel' | 'queueUp' | 'queueDown' | 'book'

const participantActionOf = ({ isPublic, status, link }: Situation): SessionAction => {
  if (isPublic && isUpcoming(status)) return 'cancel'
  return link && (status === 'CURRENTLY' || status === 'ABOUTSTART') ? 'join' : 'value'
}

export const mainActionOf = (situation: Situation): SessionAction => {
  if (situation.isParticipant || !situation.isPublic) return participantActionOf(situation)
  if (!situation.isFull || !situation.canBook) return 'book'
  return situation.isWaiting ? 'queueDown' : 'queueUp'
}
