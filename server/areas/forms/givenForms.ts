import type { Form } from '@/both/contract/forms'
import { isSame } from '@/both/edits'
import { randomId } from '@/both/ids'
import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { inLibrary } from '../library'

/** Returns a form of the team's library, or throws. */
export const teamForm = (team: string, _id = ''): Form =>
  db.Forms.findOne({ ...inLibrary(team), _id }) ?? refuse('notFound')

/**
 * Sends a client a copy of a form. Later changes of the form do not affect the copy. If an event on the calendar asks
 * for the form, `id` is the event's id.
 */
export const sendForm = (
  clientId: string,
  { _id: formId, name, questions }: Pick<Form, 'name' | 'questions'> & { _id?: string },
  id = randomId(),
) => {
  const copy = { id, formId, name, questions, formCompleted: false, formCompletedDate: now() }
  db.Clients.change(clientId, ({ personalData }) => {
    personalData.forms = [...(personalData.forms ?? []), copy]
  })
}

/**
 * Whether the client still has to answer these questions. The initial form stores no form id, so its questions are
 * compared.
 */
export function waitsForAnswers(clientId: string, { _id, questions }: Pick<Form, '_id' | 'questions'>) {
  const { forms = [], initialForm, initialFormCompleted } = db.Clients.findOne(clientId)!.personalData
  const waiting = forms.filter(({ formId, formCompleted }) => formId === _id && !formCompleted)
  return (
    (!initialFormCompleted && isSame(initialForm, questions)) ||
    waiting.some(form => isSame(form.questions, questions))
  )
}

/**
 * Sends a client a form. The first form of a client becomes the initial form. Later forms never replace the initial
 * form, because it may contain answers.
 */
export function sendFirstForm(clientId: string, form: Pick<Form, 'name' | 'questions'>) {
  if (db.Clients.findOne(clientId)?.personalData.initialForm?.length) return sendForm(clientId, form)
  db.Clients.change(clientId, ({ personalData }) => {
    personalData.initialForm = [...form.questions]
    personalData.initialFormCompleted = false
    personalData.initialFormCompletedDate = now()
  })
}

/** Sends a new client all forms of the team that are marked as automatic. */
export function sendAutomaticForms(clientId: string, team: string) {
  const oldestFirst = { sort: { createdAt: 1 } } as const
  for (const form of db.Forms.find({ ...inLibrary(team), automatic: true }, oldestFirst)) {
    sendFirstForm(clientId, form)
  }
}
