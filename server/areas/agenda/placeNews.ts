/** Sends mails to clients whose places in sessions were changed by others, for example by a trainer. */
import { isMoved } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { debounceNotices, type NoticedChange } from '../../work/dueWork'
import { NOT_ARCHIVED } from '../sharing'
import { groupBySeries } from './groupBySeries'
import { mailClient, type SessionNews } from './sessionMails'
import { findDifferences, participantsOf, type SessionChange } from './participants'

type Time = Pick<LiveSession, 'date' | 'duration'>

/** The time of a session in which a client has a place. Null: the client has no place. */
export type Place = Time | null

/**
 * Returns a change for each client who has got or lost a place in the session, or for all participants if the session
 * was moved. Each change contains the previous time of the session, or null if the client had no place.
 */
export const placeChanges = ({ before, after }: SessionChange): NoticedChange<Place>[] => {
  const [had, has] = [participantsOf(before), participantsOf(after)]
  const clients = before && isMoved(before, after) ? new Set([...had, ...has]) : findDifferences(had, has)
  const place = (clientId: string) =>
    before && had.has(clientId) ? { date: before.date, duration: before.duration } : null
  return [...clients].map(clientId => [clientId, after._id, place(clientId)])
}

function findChange(clientId: string, before: Place, session: LiveSession): SessionNews | undefined {
  const isIn = session.participants?.includes(clientId)
  if (!before) return isIn && !session.removed ? 'new' : undefined
  if (!isIn) return 'lost'
  if (session.removed) return 'deleted'
  if (!isMoved(before, session)) return undefined
  // If the new time has already begun, the session does not take place at the time that the client knows.
  return session.date > now() ? 'moved' : 'deleted'
}

/**
 * Returns how a client's places in sessions have changed, the earliest session first. Sessions that no longer take place
 * for the client have their previous time. `places`: the id of each session, and the client's place before the change.
 */
export function changedPlaces(clientId: string, places: [string, Place][]) {
  const changed = places.flatMap(([_id, before]) => {
    const session = db.LiveSessions.findOne(_id)
    const change = session && findChange(clientId, before, session)
    if (!change) return []
    return { change, session: change === 'moved' ? session : { ...session, ...before }, before }
  })
  // If a session replaces another one with the same title and time, the client still has a place at this time. The
  // replacement may be a new session, or a session that was moved there, such as the next date of a series.
  const hourOf = ({ session: { title, date } }: (typeof changed)[number]) => `${+date} ${title}`
  const hoursOf = (...news: SessionNews[]) =>
    new Set(changed.filter(({ change }) => news.includes(change)).map(hourOf))
  const [gained, former] = [hoursOf('new', 'moved'), hoursOf('lost', 'deleted')]
  return changed
    .filter(each => each.change === 'moved' || !(each.change === 'new' ? former : gained).has(hourOf(each)))
    .sort((one, other) => +one.session.date - +other.session.date)
}

/** Mails a client about changes of the client's places in future sessions. All sessions of a series are in one mail. */
export const tellClients = debounceNotices<Place>('changedPlaces', (clientId, places) => {
  const toCome = changedPlaces(clientId, places).filter(({ session }) => session.date > now())
  const series = groupBySeries(toCome, ({ change }) => change)
  // Archived clients lose all places at once, so they get a single mail.
  const losesAll =
    toCome.every(({ change }) => change === 'lost') && !db.Clients.findOne({ ...NOT_ARCHIVED, _id: clientId })
  for (const [first, ...later] of losesAll && toCome.length ? [toCome] : series) {
    const laterSessions = later.map(({ session }) => session)
    mailClient(clientId, first!.session, first!.change, laterSessions, first!.before)
  }
})
