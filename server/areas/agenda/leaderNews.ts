import type { Language, Professional } from '@/both/contract/core'
import type { LiveSession } from '@/both/contract/liveSessions'
import { datesIn } from '@/both/dateForms'
import { languageOf } from '@/both/people'
import type { Caller } from '../../connection/caller'
import { professionalSide } from '../../connection/rights'
import { sendLetter } from '../../mails/letter'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { zoneOf } from '../../time/timeZones'
import { onDue, schedule } from '../../work/dueWork'
import { sessionWith, soon } from './bookingNews'

interface News {
  subject: string
  paragraphs: string[]
}

/** Writes to somebody of the team about the own agenda. */
export function writeToLeader(leader: Professional, newsIn: (language: Language) => News) {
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

interface Led {
  leaderId: string
  /** Of each session, whether it was this leader's before. */
  sessions: [sessionId: string, was: boolean][]
}
const LED = 'tellTakenOver'
const NAMED = 10

/**
 * To be called after sessions were made or changed, with who led them before: whoever leads them from now on would
 * miss them. Colleagues who take over a whole week hear of it once.
 */
export function tellTakenOver(caller: Caller, before: readonly { _id: string; owner?: string }[]) {
  const changed = new Map<string, Led['sessions']>()
  for (const { _id, owner: old } of before) {
    const { owner } = db.LiveSessions.findOne(_id)!
    if (owner === old) continue
    for (const leader of [owner, old])
      if (leader) changed.set(leader, [...(changed.get(leader) ?? []), [_id, leader === old]])
  }
  changed.delete(professionalSide(caller)._id)
  for (const [leaderId, sessions] of changed) {
    const waiting = db.DueWork.findOne(`${LED} ${leaderId}`)?.payload as Led | undefined
    // What was true at first counts, whatever has been changed and taken back since.
    const all = new Map([...sessions, ...(waiting?.sessions ?? [])])
    schedule({ kind: LED, key: leaderId, at: soon(), payload: { leaderId, sessions: [...all] } })
  }
}

onDue<Led>(LED, ({ leaderId, sessions }) => {
  const leader = db.Professionals.findOne(leaderId)
  const news = sessions
    .flatMap(([_id, was]) => (was ? [] : (sessionWith(_id) ?? [])))
    .filter(({ owner, date }) => owner === leaderId && date > now())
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
