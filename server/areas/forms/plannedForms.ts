import type { CalEvent } from '@/both/contract/calEvents'
import type { ClientForm } from '@/both/contract/clients'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { sendMessage, writerTo } from '../chat'
import { followUp } from '../progress'
import { markDone, onItsTime } from '../tasks'
import { sendForm } from './givenForms'

/** The form is answered, and so is the event that has asked for it, if one has. */
export function noteAnswers(clientId: string, { id, name: title = '' }: ClientForm) {
  const event = id ? db.CalEvents.findOne({ _id: id, type: 'programForm', completed: false }) : undefined
  if (event) markDone(event._id)
  followUp(clientId, { ...(event ?? { type: 'programForm' }), title })
}

const deliver = (event: CalEvent) => {
  const { _id, clientId: to, content, msgText, formId, professionalId, writtenBy = professionalId } = event
  const client = db.Clients.findOne(to)!
  const { personalData, subscriptionData } = client
  const from = writerTo(client, writtenBy)
  const inReach = { $or: [{ team: subscriptionData.professionalId }, { public: true }] }
  const form = formId && db.Forms.findOne({ _id: formId, ...inReach })
  const isThere = personalData.forms?.some(({ id }) => id === _id)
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
/** What the client has got to answer goes when another form, a later day or nothing has taken its place. */
const takeBack = ({ _id, clientId, formId, date, removed }: CalEvent) => {
  const isOutdated = (form: ClientForm) =>
    form.id === _id && !form.formCompleted && (removed || date > now() || form.formId !== formId)
  if (!db.Clients.findOne(clientId)?.personalData.forms?.some(isOutdated)) return
  db.Clients.change(clientId, ({ personalData }) => {
    personalData.forms = personalData.forms!.filter(form => !isOutdated(form))
  })
}

/** A form is done once it has been answered. */
onItsTime('programForm', { run: deliver, takeBack })
