import { canBook } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { datesIn } from '@/both/dateForms'
import { now } from '../../time/clock'
import { letter, writeTo } from '../../mails/letter'
import { db } from '../../store/store'
import { inEach } from '../../texts'
import { zoneOf } from '../../time/timeZones'
import { meantSelector, NOT_ARCHIVED } from '../sharing'

export type News =
  'new' | 'moved' | 'movedForQueue' | 'deleted' | 'deletedForQueue' | 'free' | 'lost' | 'soon'

/** From when to when, within a sentence. */
export const spanOf = ({ date, duration }: Pick<LiveSession, 'date' | 'duration'>, timeZone: string) =>
  inEach(language => {
    const { longMoment, hour, inSentence } = datesIn(language, timeZone)
    return inSentence(`${longMoment(date)}–${hour(new Date(date.getTime() + duration * 60_000))}`)
  })

/** Of a series, `later` says on how many dates more the same is true. */
const write = (client: Client, news: News, session: LiveSession, later = 0) => {
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  const when = spanOf(session, zoneOf(client.userId ?? owner?.userId))
  const values = { title: session.title, when, later }
  writeTo(client, letter(`sessions.${news}`, values, `/sesion?session=${session._id}`))
}

/** Tells somebody of a session, unless it is over. */
export function writeToClient(clientId: string, sessionId: string, news: News, later?: number) {
  const session = db.LiveSessions.findOne(sessionId)
  const client = db.Clients.findOne(clientId)
  if (session && client && session.date > now()) write(client, news, session, later)
}

/** Tells those who wait for a place, and can still book it, that there is one. */
export function writeToQueue(session: LiveSession) {
  const { owner, tags = 'public', tagsLogic: andOr = 'and' } = session
  const team = db.Professionals.findOne(owner)?.subscriptionData?.teamProfessional ?? owner
  if (session.removed || !canBook(db.Professionals.findOne(team) ?? {}, session, now())) return
  const isMeant = tags === 'public' ? {} : meantSelector(team, { tags: [...tags], andOr })
  const isWaiting = { userId: { $in: session.clientsQueue ?? [] } }
  for (const client of db.Clients.find({ $and: [NOT_ARCHIVED, isWaiting, isMeant] }))
    write(client, 'free', session)
}
