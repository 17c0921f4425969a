import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { datesIn, placeOf } from '@/both/dateForms'
import { now } from '../../time/clock'
import { letter, writeTo } from '../../mails/letter'
import { db } from '../../store/store'
import { inEach, written } from '../../texts'
import { zoneOf } from '../../time/timeZones'

export type News =
  'new' | 'moved' | 'movedForQueue' | 'deleted' | 'deletedForQueue' | 'free' | 'lost' | 'soon'

type Time = Pick<LiveSession, 'date' | 'duration'>

/** From when to when, within a sentence. */
export const spanOf = ({ date, duration }: Time, timeZone: string) =>
  inEach(language => {
    const { longMoment, hour, inSentence } = datesIn(language, timeZone)
    return inSentence(`${longMoment(date)}–${hour(new Date(date.getTime() + duration * 60_000))}`)
  })

/**
 * A session online is told by the client's own clock, any other by the clock of the place. Where the two differ, the mail
 * says whose hour it is: the client may have been away when the application was last open.
 */
const whenFor = (client: Client, session: LiveSession) => {
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  const there = zoneOf(db.Professionals.findOne(session.owner)?.userId, owner?.userId)
  const own = client.userId ? zoneOf(client.userId) : there
  const zone = session.sessionType === 'online' ? own : there
  const when = spanOf(session, zone)
  const isSameHour = spanOf(session, own).es === spanOf(session, there).es
  return isSameHour ? when : written('agenda.hourOf', { when, place: placeOf(zone) })
}

/**
 * Tells somebody of a session, unless it is over. Of a series, `later` says on how many dates more the same is true;
 * `before` is when a session was to be that has moved.
 */
export function writeToClient(
  clientId: string,
  sessionId: string,
  news: News,
  later = 0,
  before?: Time | null,
) {
  const session = db.LiveSessions.findOne(sessionId)
  const client = db.Clients.findOne(clientId)
  if (!session || !client || session.date <= now()) return
  const former = before ? whenFor(client, { ...session, ...before }) : undefined
  const values = { title: session.title, when: whenFor(client, session), former, later }
  writeTo(client, letter(`sessions.${news}`, values, `/sesion?session=${session._id}`))
}
