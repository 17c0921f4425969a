import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { datesIn } from '@/both/dateForms'
import { fullName, languageOf } from '@/both/people'
import { sendLetter } from '../../mails/letter'
import { spokenOf } from '../../mails/reader'
import { db } from '../../store/store'
import { textIn } from '../../texts'
import { zoneOf } from '../../time/timeZones'
import { looksAfter, sendMessage } from '../chat'

const textFor = (leader: Professional, client: Client, { title, date }: LiveSession, language: Language) => {
  const { shortDay, hour } = datesIn(language, zoneOf(leader.userId))
  return textIn(language, 'clients.clientside.session.CANCELSESMESSAGE', {
    clientName: fullName(client),
    sessionTitle: title,
    date: shortDay(date),
    time: hour(date),
  })
}

/**
 * Tells whoever leads a session that a client has given up the place: in the chat, or by mail where the two have none,
 * since the client is looked after by others.
 */
export function tellCancellation(client: Client, session: LiveSession) {
  const leader = db.Professionals.findOne(session.owner)
  if (!leader) return
  const text = (language: Language) => textFor(leader, client, session, language)
  if (looksAfter(leader._id, client._id)) {
    const content = text(languageOf(leader))
    sendMessage({ from: client._id, to: leader._id, type: 'text', content, canceledSession: true })
    return
  }
  write(leader, 'Una plaza cancelada', 'A place was given up', text)
}

/** An hour that a client has taken is new on the agenda: whoever leads it would miss it. */
export function tellBookedHour(client: Client, { owner, title, date, duration }: LiveSession) {
  const leader = db.Professionals.findOne(owner)
  if (!leader) return
  const name = spokenOf(client)
  write(leader, `${name.es} ha reservado una hora`, `${name.en} has booked an hour`, language => {
    const { longMoment, hour, inSentence } = datesIn(language, zoneOf(leader.userId))
    const end = new Date(date.getTime() + duration * 60_000)
    const what = language === 'es' ? `«${title}»` : `“${title}”`
    return `${what}: ${inSentence(`${longMoment(date)}–${hour(end)}`)}.`
  })
}

function write(leader: Professional, es: string, en: string, text: (language: Language) => string) {
  const { email } = (leader.userId && db.Users.findOne(leader.userId)) || {}
  const letter = (subject: string, language: Language, label: string) => ({
    ...{ subject, title: subject, paragraphs: [text(language)] },
    button: { label, path: '/agenda' },
  })
  if (email)
    sendLetter(email, languageOf(leader), {
      es: letter(es, 'es', 'Ver la agenda'),
      en: letter(en, 'en', 'See the agenda'),
    })
}
