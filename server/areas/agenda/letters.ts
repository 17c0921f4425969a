import { canBook } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import type { Language } from '@/both/contract/core'
import { datesIn } from '@/both/dateForms'
import { now } from '../../time/clock'
import { writeTo } from '../../mails/letter'
import { db } from '../../store/store'
import { zoneOf } from '../../time/timeZones'
import { meantSelector, NOT_ARCHIVED } from '../sharing'

export type News =
  'new' | 'moved' | 'movedForQueue' | 'deleted' | 'deletedForQueue' | 'free' | 'lost' | 'soon'

type Text = (title: string, when: string, later: number) => readonly [subject: string, paragraph: string]

const TEXTS: Record<Language, Record<News, Text>> = {
  es: {
    new: (title, when, later) => [
      later ? 'Tienes sesiones nuevas' : 'Tienes una sesión nueva',
      `Te esperamos en «${title}»: ${when}.${later ? ` Tienes plaza también en ${later > 1 ? `las ${later} fechas siguientes` : 'la fecha siguiente'}.` : ''}`,
    ],
    moved: (title, when, later) => [
      'Tu sesión cambia de hora',
      later
        ? `«${title}» será ahora el ${when}. También ${later > 1 ? `cambian las ${later} fechas siguientes` : 'cambia la fecha siguiente'} en que tienes plaza.`
        : `«${title}» será ahora el ${when}.`,
    ],
    deleted: (title, when, later) => [
      'Tu sesión se ha cancelado',
      later
        ? `«${title}», prevista para el ${when}, no tendrá lugar, y tampoco ${later > 1 ? `las ${later} fechas siguientes` : 'la fecha siguiente'} en que tenías plaza.`
        : `«${title}», prevista para el ${when}, no tendrá lugar.`,
    ],
    movedForQueue: (title, when) => [
      'Cambia una sesión en la que esperas plaza',
      `«${title}» será ahora el ${when}. Te avisaremos si se libera una plaza.`,
    ],
    deletedForQueue: (title, when) => [
      'Se ha cancelado una sesión en la que esperabas plaza',
      `«${title}», prevista para el ${when}, no tendrá lugar.`,
    ],
    free: (title, when) => [
      'Hay una plaza libre',
      `Se ha liberado una plaza en «${title}»: ${when}. Resérvala antes de que se ocupe.`,
    ],
    soon: (title, when) => ['Tu sesión está a punto de empezar', `Te esperamos en «${title}»: ${when}.`],
    lost: (title, when, later) => [
      'Tu reserva se ha cancelado',
      `Ya no tienes plaza en «${title}»: ${when}.${later ? ` Tampoco la tienes en ${later > 1 ? `${later} fechas más` : 'otra fecha más'}.` : ''} Si tienes dudas, habla con tu entrenador.`,
    ],
  },
  en: {
    new: (title, when, later) => [
      later ? 'You have new sessions' : 'You have a new session',
      `See you at “${title}”: ${when}.${later ? ` You also have a place on the next ${later > 1 ? `${later} dates` : 'date'}.` : ''}`,
    ],
    moved: (title, when, later) => [
      'Your session has a new time',
      later
        ? `“${title}” now takes place on ${when}. The next ${later > 1 ? `${later} dates` : 'date'} on which you have a place ${later > 1 ? 'have' : 'has'} changed, too.`
        : `“${title}” now takes place on ${when}.`,
    ],
    deleted: (title, when, later) => [
      'Your session was cancelled',
      later
        ? `“${title}”, planned for ${when}, will not take place, and neither will the next ${later > 1 ? `${later} dates` : 'date'} on which you had a place.`
        : `“${title}”, planned for ${when}, will not take place.`,
    ],
    movedForQueue: (title, when) => [
      'A session for which you wait has a new time',
      `“${title}” now takes place on ${when}. We will tell you when a place is free.`,
    ],
    deletedForQueue: (title, when) => [
      'A session for which you waited was cancelled',
      `“${title}”, planned for ${when}, will not take place.`,
    ],
    free: (title, when) => [
      'A place is free',
      `Somebody has left “${title}”: ${when}. Book it before it is taken.`,
    ],
    soon: (title, when) => ['Your session is about to begin', `See you at “${title}”: ${when}.`],
    lost: (title, when, later) => [
      'Your booking was cancelled',
      `You no longer have a place in “${title}”: ${when}${later ? `, nor on ${later} other ${later > 1 ? 'dates' : 'date'}` : ''}. If in doubt, talk to your trainer.`,
    ],
  },
}

const BUTTON: Record<Language, string> = { es: 'Ver la sesión', en: 'See the session' }

const letterIn = (
  language: Language,
  news: News,
  { _id, title, date, duration }: LiveSession,
  timeZone: string,
  later: number,
) => {
  const { longMoment, hour, inSentence } = datesIn(language, timeZone)
  const when = inSentence(`${longMoment(date)}–${hour(new Date(date.getTime() + duration * 60_000))}`)
  const [subject, paragraph] = TEXTS[language][news](title, when, later)
  const isOver = news === 'deleted' || news === 'deletedForQueue' || news === 'lost'
  const button = isOver ? undefined : { label: BUTTON[language], path: `/sesion?session=${_id}` }
  return { subject, title: subject, paragraphs: [paragraph], button }
}

/** Of a series, `later` says on how many dates more the same is true. */
const write = (client: Client, news: News, session: LiveSession, later = 0) => {
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  const zone = zoneOf(client.userId ?? owner?.userId)
  writeTo(client, {
    es: letterIn('es', news, session, zone, later),
    en: letterIn('en', news, session, zone, later),
  })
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
