import { paysOn } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { fullName, languageOf } from '@/both/people'
import { now } from '../../time/clock'
import { cancel } from '../../work/dueWork'
import { sendLetter } from '../../mails/letter'
import { db } from '../../store/store'
import { zoneOf } from '../../time/timeZones'
import { placesToCome } from '../agenda'
import { archivingDate } from '../programs'
import { markDone, onItsTime } from '../tasks'

/** Whoever pays has to be asked about before. */
export function archive({ _id }: Pick<Client, '_id'>) {
  cancel('archiveClient', _id)
  db.Clients.change(_id, ({ subscriptionData }) =>
    Object.assign(subscriptionData, { archived: true, archivedAt: now() }),
  )
}

/** Nobody has decided about the places to come right now: they stay, and the owner reads of them. */
export function archiveByItself(client: Client) {
  archive(client)
  const places = placesToCome(client._id).length
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  if (!places || !owner?.personalData?.email) return
  const name = fullName(client)
  const path = `/clientes/${client._id}/informacion`
  sendLetter(owner.personalData.email, languageOf(owner), {
    es: {
      subject: `${name} está archivado y tiene sesiones por venir`,
      title: `${name} está ahora entre los clientes archivados`,
      paragraphs: [
        `Conserva su plaza en ${places === 1 ? 'una sesión' : `${places} sesiones`} por venir. Si no va a asistir, cancélala en la agenda.`,
      ],
      button: { label: 'Ver su ficha', path },
    },
    en: {
      subject: `${name} is archived and has sessions to come`,
      title: `${name} is now among the archived clients`,
      paragraphs: [
        `They keep their place in ${places === 1 ? 'one session' : `${places} sessions`} to come. If they will not attend, cancel it on the agenda.`,
      ],
      button: { label: 'See the record', path },
    },
  })
}

/** Whoever has taken out a subscription since stays. */
onItsTime('archiveClient', {
  at: event => archivingDate(event, zoneOf(db.Clients.findOne(event.clientId)?.userId)),
  run({ _id, clientId }) {
    const client = db.Clients.findOne(clientId)!
    if (!paysOn(client.subscriptionData)) archiveByItself(client)
    markDone(_id)
  },
})
