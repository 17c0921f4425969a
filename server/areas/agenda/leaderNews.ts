import type { Language, Professional } from '@/both/contract/core'
import type { LiveSession } from '@/both/contract/liveSessions'
import { datesIn } from '@/both/dateForms'
import { languageOf } from '@/both/people'
import { sendLetter } from '../../mails/letter'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { zoneOf } from '../../time/timeZones'
import { onNews, type Noted } from '../../work/dueWork'
import type { SessionChange } from './participants'

interface Letter {
  subject: string
  paragraphs: string[]
}

/** Writes to somebody of the team about the own agenda. */
export function writeToLeader(leader: Professional, newsIn: (language: Language) => Letter) {
  const { email } = (leader.userId && db.Users.findOne(leader.userId)) || {}
  const letter = (language: Language, label: string) => {
    const news = newsIn(language)
    return { ...news, title: news.subject, button: { label, path: '/agenda' } }
  }
  if (email)
    sendLetter(email, languageOf(leader), {
      es: letter('es', 'Ver la agenda'),
      en: letter('en', 'See the agenda'),
    })
}

/** What begins when, as whoever leads it reads it. */
export const lineOf = (
  leader: Professional,
  { title, date, duration }: Pick<LiveSession, 'title' | 'date' | 'duration'>,
  language: Language,
) => {
  const { longMoment, hour, inSentence } = datesIn(language, zoneOf(leader.userId))
  const end = new Date(date.getTime() + duration * 60_000)
  const what = language === 'es' ? `«${title}»` : `“${title}”`
  return `${what}: ${inSentence(`${longMoment(date)}–${hour(end)}`)}.`
}

/** Whether somebody leads a session, where that has changed. */
export const leaderChanges = ({ before, after }: SessionChange): Noted<boolean>[] =>
  before?.owner === after.owner
    ? []
    : [before?.owner, after.owner].flatMap(leader =>
        leader ? [[leader, after._id, leader === before?.owner] as const] : [],
      )

const NAMED = 10

/** Whoever leads a session from now on would miss it. Colleagues who take over a whole week hear of it once. */
export const tellLeaders = onNews<boolean>('changedLeader', (leaderId, sessions) => {
  const leader = db.Professionals.findOne(leaderId)
  const news = sessions
    .flatMap(([_id, was]) => (was ? [] : (db.LiveSessions.findOne(_id) ?? [])))
    .filter(({ owner, date, removed }) => owner === leaderId && date > now() && !removed)
    .toSorted((one, other) => +one.date - +other.date)
  if (!leader || !news.length) return
  const [count, more] = [news.length, news.length - NAMED]
  const SUBJECT = {
    es: count > 1 ? `Llevas ${count} sesiones más` : 'Llevas una sesión más',
    en: count > 1 ? `You lead ${count} more sessions` : 'You lead one more session',
  }
  const MORE = { es: `Y ${more} más.`, en: `And ${more} more.` }
  writeToLeader(leader, language => ({
    subject: SUBJECT[language],
    paragraphs: [
      ...news.slice(0, NAMED).map(session => lineOf(leader, session, language)),
      ...(more > 0 ? [MORE[language]] : []),
    ],
  }))
})
