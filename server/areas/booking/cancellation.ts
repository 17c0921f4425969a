import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { datesIn } from '@/both/dateForms'
import { fullName, languageOf } from '@/both/people'
import { sendLetter } from '../../mails/letter'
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
  const { email } = (leader.userId && db.Users.findOne(leader.userId)) || {}
  if (!email) return
  sendLetter(email, languageOf(leader), {
    es: {
      subject: 'Una plaza cancelada',
      title: 'Una plaza cancelada',
      paragraphs: [text('es')],
      button: { label: 'Ver la agenda', path: '/agenda' },
    },
    en: {
      subject: 'A place was given up',
      title: 'A place was given up',
      paragraphs: [text('en')],
      button: { label: 'See the agenda', path: '/agenda' },
    },
  })
}
