import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { datesIn, placeOf } from '@/both/dateForms'
import { groupBy } from '@/both/groupBy'
import { fullName, languageOf } from '@/both/people'
import { nameForTeam } from '../../mails/recipients'
import { db } from '../../store/store'
import { inEachLanguage, serverText, textIn } from '../../texts'
import { zoneOf } from '../../time/timeZones'
import { debounceNotices } from '../../work/dueWork'
import { looksAfter, sendMessage } from '../chat'
import { describeSession, mailLeader } from './leaderNews'
import { changedPlaces, type Place } from './placeNews'

/**
 * Returns the message about a canceled place, with the time in the leader's time zone. The client reads this message,
 * too, so it names the time zone if the client's time differs.
 */
function cancellationText(
  leader: Professional,
  client: Client,
  clientName: Record<Language, string>,
  { title, date }: LiveSession,
) {
  const zone = zoneOf(leader.userId)
  return inEachLanguage(language => {
    const { shortDay, hour } = datesIn(language, zone)
    const when = hour(date)
    const isSameTime = datesIn(language, zoneOf(client.userId)).hour(date) === when
    return textIn(language, 'clients.clientside.session.CANCELSESMESSAGE', {
      clientName: clientName[language],
      sessionTitle: title,
      date: shortDay(date),
      time: isSameTime ? when : serverText('agenda.hourOf', { when, place: placeOf(zone) })[language],
    })
  })
}

/**
 * Tells the leader of a session (the team member who holds it) when a client cancels a place or books an hour that the
 * leader offers. Other bookings are not reported.
 */
export const tellOfBookings = debounceNotices<Place>('changedBookings', (clientId, places) => {
  const client = db.Clients.findOne(clientId)
  if (!client) return
  // If a client cancels an hour with one leader and books the same hour with another, both are told.
  const byLeader = groupBy(places, ([sessionId]) => db.LiveSessions.findOne(sessionId)?.owner ?? '')
  for (const { change, session } of byLeader.flatMap(own => changedPlaces(clientId, own))) {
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
    const content = cancellationText(leader, client, { es: name, en: name }, session)[languageOf(leader)]
    sendMessage({ from: client._id, to: leader._id, type: 'text', content, canceledSession: true })
    return
  }
  const text = cancellationText(leader, client, nameForTeam(client), session)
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
