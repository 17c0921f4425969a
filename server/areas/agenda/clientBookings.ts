import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { datesIn } from '@/both/dateForms'
import { fullName, languageOf } from '@/both/people'
import { nameForTeam } from '../../mails/recipients'
import { db } from '../../store/store'
import { inEachLanguage, textIn } from '../../texts'
import { zoneOf } from '../../time/timeZones'
import { debounceNotices } from '../../work/dueWork'
import { looksAfter, sendMessage } from '../chat'
import { describeSession, mailLeader } from './leaderNews'
import { changedPlaces, type Place } from './placeNews'

const cancellationText = (
  leader: Professional,
  clientName: Record<Language, string>,
  { title, date }: LiveSession,
) =>
  inEachLanguage(language => {
    const { shortDay, hour } = datesIn(language, zoneOf(leader.userId))
    return textIn(language, 'clients.clientside.session.CANCELSESMESSAGE', {
      clientName: clientName[language],
      sessionTitle: title,
      date: shortDay(date),
      time: hour(date),
    })
  })

/**
 * Tells the leader of a session (the team member who holds it) when a client cancels a place or books an hour that the
 * leader offers. Other bookings are not reported.
 */
export const tellOfBookings = debounceNotices<Place>('changedBookings', (clientId, places) => {
  const client = db.Clients.findOne(clientId)
  if (!client) return
  for (const { change, session } of changedPlaces(clientId, places)) {
    if (change === 'lost') tellCancellation(client, session)
    if (change === 'new' && session.fromAppointment) tellBookedHour(client, session)
  }
})

/**
 * Tells the leader that a client has canceled: by a chat message or, if the leader does not look after the client, by
 * mail.
 */
function tellCancellation(client: Client, session: LiveSession) {
  const leader = db.Professionals.findOne(session.owner)
  if (!leader) return
  if (looksAfter(leader._id, client._id)) {
    const name = fullName(client)
    const content = cancellationText(leader, { es: name, en: name }, session)[languageOf(leader)]
    sendMessage({ from: client._id, to: leader._id, type: 'text', content, canceledSession: true })
    return
  }
  const text = cancellationText(leader, nameForTeam(client), session)
  mailLeader(leader, 'agenda.placeLost', { text })
}

function tellBookedHour(client: Client, session: LiveSession) {
  const leader = db.Professionals.findOne(session.owner)
  if (!leader) return
  mailLeader(leader, 'agenda.hourBooked', {
    client: nameForTeam(client),
    line: describeSession(leader, session),
  })
}
