import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import type { Language } from '@/both/contract/core'
import { datesIn, placeOf } from '@/both/dateForms'
import { isUsable } from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { letter, writeTo } from '../../mails/letter'
import { db } from '../../store/store'
import { inEachLanguage, serverText } from '../../texts'
import { findZone, zoneOf } from '../../time/timeZones'

export type SessionNews =
  'new' | 'moved' | 'movedForQueue' | 'deleted' | 'deletedForQueue' | 'free' | 'lost' | 'soon'

type Time = Pick<LiveSession, 'date' | 'duration'>

/** Returns the start and the end of a session as text, for use within a sentence. */
export const timeText = ({ date, duration }: Time, timeZone: string) =>
  inEachLanguage(language => {
    const { longMoment, hour, inSentence } = datesIn(language, timeZone)
    return inSentence(`${longMoment(date)}–${hour(new Date(date.getTime() + duration * 60_000))}`)
  })

/**
 * Returns the time of a session as text for a mail. Online sessions are in the client's time zone, others in the
 * leader's time zone. If the hour differs between the two time zones, the text names the time zone.
 */
const timeTextFor = (client: Client, session: LiveSession) => {
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  const leaderZone = zoneOf(db.Professionals.findOne(session.owner)?.userId, owner?.userId)
  const clientZone = client.userId ? zoneOf(client.userId) : leaderZone
  const zone = session.sessionType === 'online' ? clientZone : leaderZone
  const when = timeText(session, zone)
  // A new client may be in another time zone than the trainer, who may be traveling. So the text also names the time
  // zone if the hour differs from the one in the default time zone.
  const zones = new Set([clientZone, leaderZone, findZone(client.userId) ?? zoneOf()])
  const hours = new Set([...zones].map(each => timeText(session, each).es))
  return hours.size === 1 ? when : serverText('agenda.hourOf', { when, place: placeOf(zone) })
}

const MOST_LISTED = 10

/** Returns the values with which a mail lists up to `MOST_LISTED` sessions, and counts the others. */
export function listSessions(
  sessions: readonly LiveSession[],
  timeOf: (session: LiveSession) => Record<Language, string>,
) {
  const listed = sessions
    .slice(0, MOST_LISTED)
    .map(session => serverText('agenda.line', { title: session.title, when: timeOf(session) }))
  return {
    lines: inEachLanguage(language => listed.map(line => line[language]).join('\n')),
    more: sessions.length - listed.length,
  }
}

/**
 * Sends a mail about a session to a client, unless the session has begun. `later`: later sessions with the same news.
 * `before`: the previous time, if the session was moved.
 */
export function mailClient(
  clientId: string,
  session: LiveSession | undefined,
  news: SessionNews,
  later: readonly LiveSession[] = [],
  before?: Time | null,
) {
  const client = db.Clients.findOne(clientId)
  if (!session || !client || session.date <= now()) return
  const former = before ? timeTextFor(client, { ...session, ...before }) : undefined
  const booking = session.participantsLog?.find(each => each.clientId === clientId)
  const voucher = client.subscriptionData.sessionVouchers?.find(({ id }) => id === booking?.returnedVoucherId)
  // The returned session is of no use to the client if the voucher has ended, or has used it for an earlier session.
  // Archived clients cannot use it, either.
  const isPaidBack = !!voucher && isUsable(voucher, now()) && !client.subscriptionData.archived
  const { title } = session
  const when = timeTextFor(client, session)
  const { lines, more } = listSessions(later, each => timeTextFor(client, each))
  const values = { title, when, former, later: later.length, lines, more, isPaidBack }
  writeTo(client, letter(`sessions.${news}`, values, `/sesion?session=${session._id}`))
}
