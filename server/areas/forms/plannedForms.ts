import type { CalEvent } from '@/both/contract/calEvents'
import type { ClientForm } from '@/both/contract/clients'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { looksAfter, sendMessage } from '../chat'
import { followUp } from '../progress'
import { markDone, onItsTime } from '../tasks'
import { sendForm } from './givenForms'

/** The form is answered, and so is the event that has asked for it, if one has. */
export function noteAnswers(clientId: string, { id, name: title = '' }: ClientForm) {
  const event = id ? db.CalEvents.findOne({ _id: id, type: 'programForm', completed: false }) : undefined
  if (event) markDone(event._id)
  followUp(clientId, { ...(event ?? { type: 'programForm' }), title })
}

/** Who has written it, or the owner once that person has left the team or the client. */
const senderOf = ({ clientId, professionalId, writtenBy = professionalId }: CalEvent) =>
  looksAfter(writtenBy, clientId) ? writtenBy : db.Clients.findOne(clientId)!.subscriptionData.professionalId

const deliver = (event: CalEvent) => {
  const { _id, clientId: to, content, msgText, formId } = event
  const from = senderOf(event)
  const { personalData, subscriptionData } = db.Clients.findOne(to)!
  const inReach = { $or: [{ team: subscriptionData.professionalId }, { public: true }] }
  const form = formId && db.Forms.findOne({ _id: formId, ...inReach })
  const isThere = personalData.forms?.some(({ id }) => id === _id)
  if (form && !isThere) sendForm(to, form, _id)
  if (content) sendMessage({ from, to, type: 'audio', content: content.id, duration: content.duration })
  else if (msgText) sendMessage({ from, to, type: 'text', content: msgText })
}

/** Whoever is archived by then gets nothing any more. */
const unlessArchived = (run: (event: CalEvent) => void) => (event: CalEvent) => {
  if (!db.Clients.findOne(event.clientId)?.subscriptionData.archived) run(event)
}

onItsTime('programMsg', {
  run: unlessArchived(event => {
    deliver(event)
    markDone(event._id)
  }),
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
onItsTime('programForm', { run: unlessArchived(deliver), takeBack })
