import { mayManage } from '@/both/agendaKinds'
import type { LiveSession } from '@/both/contract/agenda'
import type { Client } from '@/both/contract/clients'
import type { Language } from '@/both/contract/core'
import { languageOf } from '@/both/people'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { membersOf, teamOf } from '../../connection/rights'
import { sendLetter } from '../../mails/letter'
import { db } from '../../store/store'
import { zoneOf } from '../../timeZones'

type News = 'new' | 'moved' | 'deleted' | 'free' | 'lost'

type Text = (title: string, when: string, later: number) => readonly [subject: string, paragraph: string]

const TEXTS: Record<Language, Record<News, Text>> = {
  es: {
    new: (title, when) => ['Tienes una sesión nueva', `Te esperamos en «${title}»: ${when}.`],
    moved: (title, when) => ['Tu sesión cambia de hora', `«${title}» será ahora el ${when}.`],
    deleted: (title, when, later) => [
      'Tu sesión se ha cancelado',
      later
        ? `«${title}», prevista para el ${when}, no tendrá lugar, y tampoco ${later > 1 ? `las ${later} fechas siguientes` : 'la fecha siguiente'} en que tenías plaza.`
        : `«${title}», prevista para el ${when}, no tendrá lugar.`,
    ],
    free: (title, when) => [
      'Hay una plaza libre',
      `Se ha liberado una plaza en «${title}»: ${when}. Resérvala antes de que se ocupe.`,
    ],
    lost: (title, when) => [
      'Tu reserva se ha cancelado',
      `Ya no tienes plaza en «${title}»: ${when}. Si tienes dudas, habla con tu entrenador.`,
    ],
  },
  en: {
    new: (title, when) => ['You have a new session', `See you at “${title}”: ${when}.`],
    moved: (title, when) => ['Your session has a new time', `“${title}” now takes place on ${when}.`],
    deleted: (title, when, later) => [
      'Your session was cancelled',
      later
        ? `“${title}”, planned for ${when}, will not take place, and neither will the next ${later > 1 ? `${later} dates` : 'date'} on which you had a place.`
        : `“${title}”, planned for ${when}, will not take place.`,
    ],
    free: (title, when) => [
      'A place is free',
      `Somebody has left “${title}”: ${when}. Book it before it is taken.`,
    ],
    lost: (title, when) => [
      'Your booking was cancelled',
      `You no longer have a place in “${title}”: ${when}. If in doubt, talk to your trainer.`,
    ],
  },
}

const BUTTON: Record<Language, string> = { es: 'Ver la sesión', en: 'See the session' }

const letterIn = (
  language: Language,
  news: News,
  { _id, title, date }: LiveSession,
  timeZone: string,
  later: number,
) => {
  const when = date.toLocaleString(language, { dateStyle: 'full', timeStyle: 'short', timeZone })
  const [subject, paragraph] = TEXTS[language][news](title, when, later)
  const isOver = news === 'deleted' || news === 'lost'
  const button = isOver ? undefined : { label: BUTTON[language], path: `/sesion?session=${_id}` }
  return { subject, title: subject, paragraphs: [paragraph], button }
}

/** Of a series, `later` says on how many dates more the same is true. */
const write = (client: Client, news: News, session: LiveSession, later = 0) => {
  const { email } = client.personalData
  if (!email) return
  const user = client.userId ? db.Users.findOne(client.userId) : undefined
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  const zone = zoneOf(client.userId ?? owner?.userId)
  sendLetter(email, user?.profile?.language ?? languageOf(owner), {
    es: letterIn('es', news, session, zone, later),
    en: letterIn('en', news, session, zone, later),
  })
}

/** Tells everybody who takes part in a session, unless it is over. */
export function writeToParticipants(caller: Caller, sessionId: string, news: News) {
  const session = db.LiveSessions.findOne({ _id: sessionId, owner: { $in: membersOf(teamOf(caller)) } })
  if (!session || !mayManage(caller, 'liveSession', session)) {
    return refuse('notFound', 'Esta sesión ya no existe.')
  }
  if (!!session.removed !== (news === 'deleted')) return
  const sessions = [session, ...(news === 'deleted' ? deletedWith(session) : [])]
    .filter(({ date }) => date > now())
    .sort((one, other) => one.date.getTime() - other.date.getTime())
  const ids = new Set(sessions.flatMap(({ participants = [] }) => participants))
  for (const client of db.Clients.find({ _id: { $in: [...ids] } })) {
    const [first, ...later] = sessions.filter(({ participants }) => participants?.includes(client._id))
    write(client, news, first!, later.length)
  }
}

/** The other dates of its series that ended with it. */
const deletedWith = ({ _id, owner, repeatSession, updatedAt }: LiveSession) =>
  repeatSession
    ? db.LiveSessions.find({ owner, repeatSession, removed: true, updatedAt, _id: { $ne: _id } })
    : []

/** Tells somebody to whom the trainer gives a place, or from whom it is taken. */
export function writeToClient(clientId: string, sessionId: string, news: 'new' | 'lost') {
  const session = db.LiveSessions.findOne(sessionId)
  const client = db.Clients.findOne(clientId)
  if (session && client && session.date > now()) write(client, news, session)
}

/** Tells those who wait for a place that there is one. */
export function writeToQueue(session: LiveSession) {
  if (session.date < now() || session.removed) return
  for (const client of db.Clients.find({ userId: { $in: session.clientsQueue ?? [] } }))
    write(client, 'free', session)
}
