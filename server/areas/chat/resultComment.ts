import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Language } from '@/both/contract/core'
import { datesIn } from '@/both/dateForms'
import { languageOf } from '@/both/people'
import type { Caller } from '../../connection/caller'
import { membersOf, professionalSide } from '../../connection/rights'
import { readerOf } from '../../mails/reader'
import { db } from '../../store/store'
import { textIn } from '../../texts'
import { dayIn, zoneOf } from '../../time/timeZones'
import { sendMessage } from './sendMessage'

/** Whoever looks after a client: the collaborators who were given the client, or else the owner of the team. */
const carersOf = ({ subscriptionData: { collaboratorId, professionalId } }: Client) => {
  const members = membersOf(professionalId)
  const carers = collaboratorId?.filter(id => members.includes(id)) ?? []
  return carers.length ? carers : [professionalId]
}

/** What the comment is about, as its author would say it in the language of whoever reads it. */
const aboutOf = (event: CalEvent, language: Language, { role, userId }: Caller) => {
  const { type, title, cardioText = '', completed, date } = event
  const day = event.day ?? dayIn(zoneOf(userId), date)
  if (type === 'cardio')
    return `${textIn(language, 'clients.clientside.CARDIOCOMPLETED')} "${title} ${cardioText}"`
  if (type !== 'workout')
    return `${textIn(language, 'clients.clientside.session.COMPLETESESSION')} "${title}"`
  const named = { name: title, starDate: datesIn(language).shortDay(day) }
  if (role !== 'client') return textIn(language, 'modals.newevent.WORKOUTCOMPLETEDBYPT', named)
  if (completed) return textIn(language, 'modals.newevent.WORKOUTEDITED', named)
  return `${textIn(language, 'modals.newevent.WORKOUTCOMPLETED')} "${title}"`
}

/**
 * Writes a comment on a result into the chat, when the business wants to read them there: a client's to whoever looks
 * after the client, a trainer's to the client. `event` is the task as it was before; a comment that it has had already
 * is not told again.
 */
export function tellResultComment(caller: Caller, event: CalEvent, comments = '') {
  const told = event.resultCardio?.comments ?? event.workout?.resultGeneral?.comments
  const client = db.Clients.findOne(event.clientId)!
  const business = db.Professionals.findOne(client.subscriptionData.professionalId)
  if (!comments.trim() || comments === told || !business?.preferences?.chat?.calEventFeedBackMsg) return
  const isOwn = caller.role === 'client'
  const from = isOwn ? client._id : professionalSide(caller)._id
  const tell = (to: string, language: Language) =>
    sendMessage({ from, to, type: 'text', content: `${aboutOf(event, language, caller)}: \n "${comments}"` })
  if (isOwn) for (const to of carersOf(client)) tell(to, languageOf(db.Professionals.findOne(to)))
  else tell(client._id, readerOf(client).language)
}
