import { z } from 'zod'
import {
  addedLater,
  done,
  id,
  idOf,
  list,
  referenceId,
  method,
  publication,
  text,
  type Shape,
} from './define'
import { itemFields } from './library'

export const formShape = z.looseObject({
  _id: idOf('Forms'),
  name: z.string(),
  /** In the order in which they are asked. */
  questions: z.array(z.looseObject({ question: z.string() })),
  /** Whether the form is sent to new clients automatically. */
  automatic: z.boolean().optional(),
  ...itemFields,
  owner: id,
})
export type Form = Shape<typeof formShape>

const questions = list(z.object({ question: text().min(1) }), 200)
const formContent = z.object({ name: text(200), automatic: z.boolean(), questions })
export type FormContent = Shape<typeof formContent>

const answered = list(z.object({ question: text(), answer: text().optional() }), 200)

export const methods = {
  addFormQuestions: method('addForms', [formContent], formShape),
  /** The last argument is the form as it was when the user began to edit it. */
  updateForm: method(
    'addForms',
    [formContent.extend({ _id: idOf('Forms') }), addedLater(formContent)],
    formShape,
  ),
  /** Returns the id of the copy. */
  duplicateForm: method('addForms', [idOf('Forms')], id),
  deleteForm: method('addForms', [idOf('Forms')], done),

  /**
   * Sends a form to a client. The first form of a client is stored as the initial form. Later forms do not replace it.
   */
  sendInitialForm: method('addForms', [idOf('Clients'), z.object({ _id: idOf('Forms') })], done),
  /**
   * Stores the client's answers to the initial form. The server assigns the answers to the stored questions by their
   * order.
   */
  sendCompletedInitialForm: method('client', [idOf('Clients'), answered], done),
  sendCompletedForm: method(
    'client',
    [
      idOf('Clients'),
      z.object({
        id: text(64),
        questions: answered,
        /** The id of the library form that the client has answered. */
        formId: referenceId.optional(),
        name: text(200).optional(),
      }),
    ],
    done,
  ),
  /** Stores a form that the team has filled in for a client. */
  sendCompletedFormFromPT: method(
    'addForms',
    [idOf('Clients'), z.object({ name: text(200), questions: answered })],
    done,
  ),
}

export const publications = {
  allForms: publication('team', [], ['Forms']),
}
