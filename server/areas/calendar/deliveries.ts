import type { CalEvent, CalEventType } from '@/both/contract/calEvents'
import { now } from '../../clock'
import { cancel, onDue, schedule } from '../../dueWork'
import { db } from '../../store/store'
import { sendMessage } from '../chat/sendMessage'
import { sendForm } from '../clients/clientForms'
import { followUp } from '../progress/compliance'

const KIND = 'deliverCalEvent'

interface Happening {
  /** When, if not at the time of the event. */
  at?: (event: CalEvent) => Date
  run: (event: CalEvent) => void
}
const happenings = new Map<CalEventType, Happening>()

/** For what happens by itself when its time on a calendar has come. */
export const onItsTime = (type: CalEventType, happening: Happening) => void happenings.set(type, happening)

/** To be called whenever something is planned, changed or removed: it may have to happen at its time. */
export function planDelivery(event: CalEvent) {
  const happening = happenings.get(event.type)
  if (!happening) return
  const { _id, date, completed, removed } = event
  if (completed || removed) cancel(KIND, _id)
  else schedule({ kind: KIND, key: _id, at: happening.at?.(event) ?? date, payload: _id })
}

export const markDone = (eventId: string) =>
  db.CalEvents.change(eventId, draft => Object.assign(draft, { completed: true, updatedAt: now() }))

/** The form that the event has asked for is answered. */
export function completeFormEvent(eventId: string) {
  const event = db.CalEvents.findOne({ _id: eventId, type: 'programForm', completed: false })
  if (!event) return
  markDone(eventId)
  followUp(event.clientId, event)
}

const deliver = ({ _id, clientId: to, professionalId: from, content, msgText, formId }: CalEvent) => {
  const form = formId && db.Forms.findOne(formId)
  const isThere = db.Clients.findOne(to)!.personalData.forms?.some(({ id }) => id === _id)
  if (form && !isThere) sendForm(to, form, _id)
  if (content) sendMessage({ from, to, type: 'audio', content: content.id, duration: content.duration })
  else if (msgText) sendMessage({ from, to, type: 'text', content: msgText })
}

onItsTime('programMsg', {
  run(event) {
    deliver(event)
    markDone(event._id)
  },
})
/** A form is done once it has been answered. */
onItsTime('programForm', { run: deliver })

onDue<string>(KIND, eventId => {
  const event = db.CalEvents.findOne({ _id: eventId, completed: false, removed: { $ne: true } })
  if (event && db.Clients.findOne(event.clientId)) happenings.get(event.type)?.run(event)
})
