import type { FormContent } from '@/both/contract/forms'
import { mayEditItem } from '@/both/libraryRules'
import { fullName } from '@/both/people'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { applyChanges } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { forTeam, managedClient, ownClient, professionalSide, teamOf } from '../../connection/rights'
import { db } from '../../store/store'

import { sendFirstForm, teamForm } from './givenForms'
import { completeFormEvent } from './plannedForms'
import { inLibrary } from '../library'

export const methods = defineMethods({
  addFormQuestions: (caller, form) => db.Forms.findOne(add(caller, form))!,
  updateForm(caller, { _id, ...form }, start) {
    const stored = editableForm(caller, _id)
    const changes = applyChanges(stored, start, { ...form, name: form.name.trim() })
    if (changes.name !== stored.name) freeName(stored.owner, changes.name, _id)
    db.Forms.change(_id, draft => Object.assign(draft, changes, { updatedAt: now() }))
    return db.Forms.findOne(_id)!
  },
  duplicateForm(caller, _id) {
    const { name, questions } = teamForm(teamOf(caller), _id)
    // New clients would get both.
    return add(caller, { name: nameOfCopy(professionalSide(caller)._id, name), questions, automatic: false })
  },
  deleteForm(caller, _id) {
    editableForm(caller, _id)
    db.Forms.change(_id, draft => Object.assign(draft, { removed: true, updatedAt: now() }))
  },

  sendInitialForm(caller, clientId, { _id }) {
    sendFirstForm(managedClient(caller, clientId)._id, teamForm(teamOf(caller), _id))
  },
  sendCompletedInitialForm(caller, clientId, answers) {
    const { personalData } = ownClient(caller, clientId)
    if (!personalData.initialForm || personalData.initialFormCompleted) alreadyAnswered()
    db.Clients.change(clientId, draft =>
      Object.assign(draft.personalData, {
        initialForm: withAnswers(personalData.initialForm, answers),
        initialFormCompleted: true,
        initialFormCompletedDate: now(),
      }),
    )
  },
  sendCompletedForm(caller, clientId, { id, questions }) {
    const { forms = [] } = ownClient(caller, clientId).personalData
    const at = forms.findIndex(form => form.id === id && !form.formCompleted)
    const form = forms[at] ?? alreadyAnswered()
    const answered = { ...form, questions: withAnswers(form.questions, questions), ...completed() }
    db.Clients.change(clientId, draft => (draft.personalData.forms = forms.with(at, answered)))
    completeFormEvent(id)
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
    forTeam(caller, team => ({ Forms: db.Forms.find(inLibrary(team), { sort: { name: 1 } }) })),
})

const editableForm = (caller: Caller, _id: string) => {
  const form = teamForm(teamOf(caller), _id)
  const isTheirs = mayEditItem(form, professionalSide(caller))
  return isTheirs
    ? form
    : refuse('notAllowed', 'Solo quien lo creó y el propietario del equipo pueden cambiarlo.')
}

/** Everybody knows the own forms by their names. */
const takenNames = (owner: string, but?: string) =>
  new Set(
    db.Forms.find({ owner, removed: { $ne: true }, _id: { $ne: but } }).map(({ name }) =>
      name.trim().toLowerCase(),
    ),
  )

function freeName(owner: string, name: string, but?: string) {
  if (!name) refuse('noFormName', 'Escribe el nombre del formulario.')
  if (takenNames(owner, but).has(name.toLowerCase())) {
    refuse('form-already-exists', 'Ya tienes un formulario con este nombre.')
  }
  return name
}

function nameOfCopy(owner: string, name: string) {
  const taken = takenNames(owner)
  const copies = [`${name} - copia`, ...Array.from(taken, (_, at) => `${name} - copia ${at + 2}`)]
  return copies.find(copy => !taken.has(copy.toLowerCase()))!
}

function add(caller: Caller, { name, ...content }: FormContent) {
  const author = professionalSide(caller)
  return db.Forms.insert({
    ...content,
    name: freeName(author._id, name.trim()),
    ...{ owner: author._id, ownerName: fullName(author), team: teamOf(caller) },
    ...{ public: false, removed: false, createdAt: now(), updatedAt: now() },
  })
}

const alreadyAnswered = () => refuse('formAnswered', 'Ya has enviado las respuestas de este formulario.')
const completed = () => ({ formCompleted: true, formCompletedDate: now() })

type Answered = readonly { question: string; answer?: string }[]
/** The questions stay those that were sent to the client. */
const withAnswers = (questions: Answered = [], answers: Answered) =>
  questions.map((question, at) => ({ ...question, answer: answers[at]?.answer ?? '' }))
