import type { CalEvent } from '@/both/contract/calEvents'
import type { ClientForm } from '@/both/contract/clients'
import { isSame } from '@/both/edits'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { sendMessage, findSenderFor } from '../chat'
import { recordActivity } from '../progress'
import { markDone, onEventDue } from '../tasks'
import { sendForm } from './givenForms'

/** Runs after a client has answered a form. If an event on the calendar has asked for the form, completes the event. */
export function completeFormEvent(clientId: string, { id, name: title = '' }: ClientForm) {
  const event = id ? db.CalEvents.findOne({ _id: id, type: 'programForm', completed: false }) : undefined
  if (event) markDone(event._id)
  recordActivity(clientId, { ...(event ?? { type: 'programForm' }), title })
}

/** Sends the client the form and the message of an event. */
const deliver = (event: CalEvent) => {
  const { _id, clientId: to, content, msgText, formId, professionalId, writtenBy = professionalId } = event
  const client = db.Clients.findOne(to)!
  const { personalData, subscriptionData } = client
  const from = findSenderFor(client, writtenBy)
  const inReach = { $or: [{ team: subscriptionData.professionalId }, { public: true }] }
  const form = formId && db.Forms.findOne({ _id: formId, ...inReach })
  const isSent = personalData.forms?.some(({ id }) => id === _id)
  if (form && !isSent) sendForm(to, form, _id)
  if (content) sendMessage({ from, to, type: 'audio', content: content.id, duration: content.duration })
  else if (msgText) sendMessage({ from, to, type: 'text', content: msgText })
}

onEventDue('programMsg', {
  run(event) {
    deliver(event)
    markDone(event._id)
  },
})

/**
 * Returns a new id for an answered form whose event now asks for another form. The answers stay, but no longer belong
 * to the event.
 */
const separateFormId = (eventId: string, formId: string) => `${eventId} ${formId}`

/**
 * A client can send answers after a trainer has deleted or postponed the event that asked for the form, or has chosen
 * another form. Returns the form to store, so that these answers are not lost. Returns undefined if the answers are
 * already stored, or if no event has asked for the form.
 */
export function findWithdrawnForm(clientId: string, { id = '', formId, name, questions }: ClientForm) {
  const event = db.CalEvents.findOne({ _id: id, clientId, type: 'programForm' })
  if (!event || !formId) return undefined
  const { forms = [] } = db.Clients.findOne(clientId)!.personalData
  const ids = [id, separateFormId(id, formId)]
  if (forms.some(form => form.formId === formId && ids.includes(form.id!))) return undefined
  const isPostponed = !event.removed && event.formId === formId
  return { id: isPostponed ? ids[0] : ids[1], formId, name, questions }
}

/**
 * Removes an unanswered form from the client if its event was deleted or postponed, or now asks for another form.
 * Answered forms stay.
 */
const removeUnanswered = ({ _id, clientId, formId, date, removed }: CalEvent) => {
  const isOutdated = (form: ClientForm) => removed || date > now() || form.formId !== formId
  const updateForm = (form: ClientForm): ClientForm[] => {
    if (form.id !== _id) return [form]
    if (!form.formCompleted) return isOutdated(form) ? [] : [form]
    const isOther = form.formId && form.formId !== formId
    return [isOther ? { ...form, id: separateFormId(_id, form.formId!) } : form]
  }
  const { forms = [] } = db.Clients.findOne(clientId)?.personalData ?? {}
  const updated = forms.flatMap(updateForm)
  if (!isSame(forms, updated))
    db.Clients.change(clientId, ({ personalData }) => (personalData.forms = updated))
}

/** Sending the form does not complete the event. The client's answers complete it. */
onEventDue('programForm', { run: deliver, undo: removeUnanswered })
