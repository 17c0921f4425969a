import type { CalEvent } from '@/both/contract/calEvents'
import { now } from '../../clock'
import { cancel, onDue, schedule } from '../../dueWork'
import { db } from '../../store/store'
import { sendMessage } from '../chat/sendMessage'
import { sendForm } from '../clients/clientForms'
import { followUp } from '../progress/compliance'

const KIND = 'deliverCalEvent'

/** Messages and forms reach the client at their time. To be called whenever one is planned, changed or removed. */
export function planDelivery({ _id, type, date, completed, removed }: CalEvent) {
  if (type !== 'programMsg' && type !== 'programForm') return
  if (completed || removed) cancel(KIND, _id)
  else schedule({ kind: KIND, key: _id, at: date, payload: _id })
}

/** The form that the event has asked for is answered. */
export function completeFormEvent(eventId: string) {
  const event = db.CalEvents.findOne({ _id: eventId, type: 'programForm', completed: false })
  if (!event) return
  db.CalEvents.change(eventId, draft => Object.assign(draft, { completed: true, updatedAt: now() }))
  followUp(event.clientId, event)
}

const deliver = ({ _id, clientId: to, professionalId: from, content, msgText, formId }: CalEvent) => {
  const form = formId && db.Forms.findOne(formId)
  const isThere = db.Clients.findOne(to)!.personalData.forms?.some(({ id }) => id === _id)
  if (form && !isThere) sendForm(to, form, _id)
  if (content) sendMessage({ from, to, type: 'audio', content: content.id, duration: content.duration })
  else if (msgText) sendMessage({ from, to, type: 'text', content: msgText })
}

onDue<string>(KIND, eventId => {
  const event = db.CalEvents.findOne({ _id: eventId, completed: false, removed: { $ne: true } })
  if (!event || !db.Clients.findOne(event.clientId)) return
  deliver(event)
  // A form is done once it has been answered.
  if (event.type === 'programMsg') {
    db.CalEvents.change(eventId, draft => Object.assign(draft, { completed: true, updatedAt: now() }))
  }
})
