import { z } from 'zod'
import { added, done, id, idOf, list, mentioned, method, publication, text, type Shape } from './define'
import { envelope } from './library'

export const formShape = z.looseObject({
  _id: idOf('Forms'),
  name: z.string(),
  /** In the order in which they are asked. */
  questions: z.array(z.looseObject({ question: z.string() })),
  /** Sent to new clients without anybody's doing. */
  automatic: z.boolean().optional(),
  ...envelope,
  owner: id,
})
export type Form = Shape<typeof formShape>

const questions = list(z.object({ question: text().min(1) }), 200)
const formContent = z.object({ name: text(200), automatic: z.boolean(), questions })
export type FormContent = Shape<typeof formContent>

const answered = list(z.object({ question: text(), answer: text().optional() }), 200)

export const methods = {
  addFormQuestions: method('addForms', [formContent], formShape),
  /** The last is what the edit began with. */
  updateForm: method('addForms', [formContent.extend({ _id: idOf('Forms') }), added(formContent)], formShape),
  /** Tells the id of the copy. */
  duplicateForm: method('addForms', [idOf('Forms')], id),
  deleteForm: method('addForms', [idOf('Forms')], done),

  /** The first form that a client gets is the initial one; what was answered stays. */
  sendInitialForm: method('addForms', [idOf('Clients'), z.object({ _id: idOf('Forms') })], done),
  /** Of what is sent the answers count, in the order of the questions that the client has got. */
  sendCompletedInitialForm: method('client', [idOf('Clients'), answered], done),
  sendCompletedForm: method(
    'client',
    [
      idOf('Clients'),
      z.object({
        id: text(64),
        questions: answered,
        /** Of the form that was on show: its task may ask for another one by now. */
        formId: mentioned.optional(),
        name: text(200).optional(),
      }),
    ],
    done,
  ),
  /** Filled in by the team on the client's behalf. */
  sendCompletedFormFromPT: method(
    'addForms',
    [idOf('Clients'), z.object({ name: text(200), questions: answered })],
    done,
  ),
}

export const publications = {
  allForms: publication('team', [], ['Forms']),
}
