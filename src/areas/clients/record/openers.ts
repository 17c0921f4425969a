import type { Form } from '@/both/contract/clientRecord'
import type { ClientForm } from '@/both/contract/clients'
import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    clientNotesModal: true
    editClientProfileModal: true
    sendAppClientModal: true
    viewFormsModal: true
    viewInitialFormModal: true
  }
}

/** Of which form the answers are shown: one that was sent, or the client's initial form. */
export const formInfo = sessionKey<'initialForm' | ClientForm>('form-info')
export const formQuestions = sessionKey<Form['questions']>('formQuestions')
export const selectedForm = sessionKey<Pick<Form, 'questions' | 'name' | 'automatic'>>('selectedForm')
export const readOnlyForm = sessionKey<boolean>('readOnlyForm')

export const openFormAnswers = (form: 'initialForm' | ClientForm) => {
  formInfo.set(form)
  openDialog('viewInitialFormModal')
}

export const showForm = ({ name, questions, automatic }: Form) => {
  formQuestions.set(questions)
  selectedForm.set({ name, questions, automatic })
  readOnlyForm.set(true)
  openDialog('viewFormsModal')
}
