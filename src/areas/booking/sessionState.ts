import { canBook, canCancel, endOfSession, isFull, isOver } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Professional } from '@/both/contract/core'
import { formatHour, formatLongDay } from '@/core/helpers/dateTime'
import { webAddress } from '@/core/helpers/webAddress'

const MINUTE = 60_000
/** "jueves, 24 dic 2026 · 09:00–10:00": clients read it in the same words wherever they book. The hours stay on one line. */
export const timeInWords = (time: Pick<LiveSession, 'date' | 'duration'>) =>
  `${formatLongDay(time.date)} · ${formatHour(time.date)}\u2060–\u2060${formatHour(endOfSession(time))}`

type TimeStatus = 'FUTURE' | 'ABOUTSTART' | 'CURRENTLY' | 'PAST'
const timeStatusOf = (session: LiveSession, now: Date): TimeStatus => {
  if (isOver(session, now)) return 'PAST'
  if (now >= session.date) return 'CURRENTLY'
  return now.getTime() >= session.date.getTime() - 5 * MINUTE ? 'ABOUTSTART' : 'FUTURE'
}

export const isToCome = (status: TimeStatus) => status === 'FUTURE' || status === 'ABOUTSTART'

interface Reader {
  clientId: string
  userId?: string
  business: Pick<Professional, 'bookingPreferences'>
}

export const ownBookingOf = ({ participantsLog = [] }: LiveSession, clientId?: string) =>
  participantsLog.find(booking => booking.clientId === clientId)

/** Whoever had given the place up too late before has nothing left to save. */
const isFreeToLeave = (own: ReturnType<typeof ownBookingOf>) => !!own?.isFreeToLeave && !own.wasLate

/** Where a client stands with a session at a moment. */
export const situationOf = (session: LiveSession, { clientId, userId, business }: Reader, now: Date) => ({
  status: timeStatusOf(session, now),
  isPublic: !!session.public,
  isIn: !!session.participants?.includes(clientId),
  isWaiting: !!userId && !!session.clientsQueue?.includes(userId),
  isFull: isFull(session),
  canBook: canBook(business, session, now),
  /** Free of charge. */
  canCancel: canCancel(business, session, now, ownBookingOf(session, clientId)),
  /** Until it begins, since the team has put the client there too late. */
  isFreeToLeave: isFreeToLeave(ownBookingOf(session, clientId)),
  /** Where it takes place online. */
  link: session.sessionType === 'face2face' ? undefined : webAddress(session.joinURL),
})
export type Situation = ReturnType<typeof situationOf>

/** What the button at the bottom does. */
export type Deed = 'join' | 'value' | 'cancel' | 'queueUp' | 'queueDown' | 'book'

const deedOfParticipant = ({ isPublic, status, link }: Situation): Deed => {
  if (isPublic && isToCome(status)) return 'cancel'
  return link && (status === 'CURRENTLY' || status === 'ABOUTSTART') ? 'join' : 'value'
}

export const deedOf = (situation: Situation): Deed => {
  if (situation.isIn || !situation.isPublic) return deedOfParticipant(situation)
  if (!situation.isFull || !situation.canBook) return 'book'
  return situation.isWaiting ? 'queueDown' : 'queueUp'
}
