import type { Form } from '@/both/contract/forms'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { forTeam, managedClient, ownClient, professionalSide, teamOf } from '../../rights/rights'
import { db } from '../../store/store'

import { recordActivity } from '../progress'
import { sendFirstForm, teamForm, waitsForAnswers } from './givenForms'
import { findWithdrawnForm, completeFormEvent } from './plannedForms'
import { inLists, libraryKind, nameOfCopy } from '../library'

const library = libraryKind('Forms', {
  check(form, _, before) {
    form.name = form.name.trim()
    if (form.name !== before?.name) refuseTakenName(form)
  },
})

export const methods = defineMethods({
  addFormQuestions: (caller, form) => db.Forms.findOne(library.add(caller, form)._id)!,
  updateForm(caller, { _id, ...form }, start) {
    library.update(caller, form, _id, start)
    return db.Forms.findOne(_id)!
  },
  duplicateForm(caller, _id) {
    const { name, questions } = teamForm(teamOf(caller), _id)
    const copy = { name: nameOfCopy(caller, name, [...takenNames(professionalSide(caller)._id)]), questions }
    // The copy is not sent to new clients automatically, because they may already get the original form.
    return library.add(caller, { ...copy, automatic: false })._id
  },
  deleteForm: library.remove,

  sendInitialForm(caller, clientId, { _id }) {
    const client = managedClient(caller, clientId)
    const form = teamForm(teamOf(caller), _id)
    if (waitsForAnswers(client._id, form)) refuse('formWaits')
    sendFirstForm(client._id, form)
  },
  sendCompletedInitialForm(caller, clientId, answers) {
    const { personalData } = ownClient(caller, clientId)
    if (!personalData.initialForm || personalData.initialFormCompleted) refuse('formAnswered')
    db.Clients.change(clientId, draft =>
      Object.assign(draft.personalData, {
        initialForm: withAnswers(personalData.initialForm, answers),
        initialFormCompleted: true,
        initialFormCompletedDate: now(),
      }),
    )
    recordActivity(clientId, 'initialForm')
  },
  sendCompletedForm(caller, clientId, sent) {
    const { id, formId, questions } = sent
    const { forms = [] } = ownClient(caller, clientId).personalData
    const pending = forms.find(
      form => form.id === id && !form.formCompleted && (!formId || form.formId === formId),
    )
    const form = pending ?? findWithdrawnForm(clientId, sent) ?? refuse('formAnswered')
    // The trainer may have edited the form of an event and sent it again while the client was answering. The answers
    // belong to the questions that the client has read. All other forms keep the questions that were sent.
    const readQuestions = db.CalEvents.findOne(id) ? questions : form.questions
    const answered = { ...form, questions: withAnswers(readQuestions, questions), ...completed() }
    db.Clients.change(clientId, ({ personalData }) => {
      personalData.forms = pending ? forms.with(forms.indexOf(pending), answered) : [...forms, answered]
    })
    completeFormEvent(clientId, answered)
  },
  sendCompletedFormFromPT(caller, clientId, { name, questions }) {
    const answered = { id: 'private', name, questions, ...completed() }
    db.Clients.change(managedClient(caller, clientId)._id, ({ personalData }) => {
      personalData.forms = [...(personalData.forms ?? []), answered]
    })
  },
})

export const publications = definePublications({
  allForms: caller =>
    forTeam(caller, () => ({ Forms: db.Forms.find(inLists(caller), { sort: { name: 1 } }) })),
})

/** Returns the names of a trainer's own forms, except the form `exceptId`. These names must all be different. */
const takenNames = (owner: string, exceptId?: string) =>
  new Set(
    db.Forms.find({ owner, removed: { $ne: true }, _id: { $ne: exceptId } }).map(({ name }) =>
      name.trim().toLowerCase(),
    ),
  )

function refuseTakenName({ _id, owner, name }: Form) {
  if (!name) refuse('noFormName')
  if (takenNames(owner, _id).has(name.toLowerCase())) refuse('form-already-exists')
}

const completed = () => ({ formCompleted: true, formCompletedDate: now() })

type Answered = readonly { question: string; answer?: string }[]
/** Adds the answers to the questions. The questions stay as they were sent to the client. */
const withAnswers = (questions: Answered = [], answers: Answered) =>
  questions.map((question, at) => ({ ...question, answer: answers[at]?.answer ?? '' }))
