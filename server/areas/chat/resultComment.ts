import type { CalEvent } from '@/both/contract/calEvents'
import type { Language } from '@/both/contract/core'
import { datesIn } from '@/both/dateForms'
import { wordIn } from '@/both/defaultWords'
import { languageOf } from '@/both/people'
import type { Caller } from '../../rights/caller'
import { professionalSide } from '../../rights/rights'
import { recipientOf } from '../../mails/recipients'
import { db } from '../../store/store'
import { textIn } from '../../texts'
import { dayIn, zoneOf } from '../../time/timeZones'
import { carersOf } from './carers'
import { hasMessagesLeft, countMessage } from './quota'
import { sendMessage } from './sendMessage'

/**
 * Returns the first line of the chat message with the comment. The line names the event that the comment is about. Its
 * wording depends on who has written the comment.
 */
const firstLineOf = (event: CalEvent, language: Language, { role, userId }: Caller) => {
  const { type, title, cardioText, completed, date } = event
  const day = event.day ?? dayIn(zoneOf(userId), date)
  if (type === 'cardio') {
    const task = [wordIn(language, title), cardioText].filter(Boolean).join(' ')
    return `${textIn(language, 'clients.clientside.CARDIOCOMPLETED')} "${task}"`
  }
  if (type !== 'workout')
    return `${textIn(language, 'clients.clientside.session.COMPLETESESSION')} "${title}"`
  const named = { name: title, starDate: datesIn(language).shortDay(day) }
  if (role !== 'client') return textIn(language, 'modals.newevent.WORKOUTCOMPLETEDBYPT', named)
  if (completed) return textIn(language, 'modals.newevent.WORKOUTEDITED', named)
  return `${textIn(language, 'modals.newevent.WORKOUTCOMPLETED')} "${title}"`
}

/**
 * Sends a comment on the result of an event to the chat, if the business has switched this on. Comments of a client go
 * to the trainers who look after the client, comments of a trainer to the client.
 *
 * `event` is the event before the comment was stored, so that a comment that has not changed is not sent twice.
 * Comments of a client count against the monthly limit for messages. If the limit is reached, the comment is only
 * stored with the result.
 */
export function sendResultComment(caller: Caller, event: CalEvent, comments = '') {
  const earlierComment = event.resultCardio?.comments ?? event.workout?.resultGeneral?.comments
  const client = db.Clients.findOne(event.clientId)!
  const business = db.Professionals.findOne(client.subscriptionData.professionalId)
  if (!comments.trim() || comments === earlierComment || !business?.preferences?.chat?.calEventFeedBackMsg)
    return
  const isOwn = caller.role === 'client'
  if (isOwn && !hasMessagesLeft(client)) return
  const from = isOwn ? client._id : professionalSide(caller)._id
  const send = (to: string, language: Language) =>
    sendMessage({
      from,
      to,
      type: 'text',
      content: `${firstLineOf(event, language, caller)}: \n "${comments}"`,
    })
  if (!isOwn) return send(client._id, recipientOf(client).language)
  countMessage(client)
  for (const to of carersOf(client)) send(to, languageOf(db.Professionals.findOne(to)))
}
