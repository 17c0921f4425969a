import { shallowRef } from 'vue'
import type { Client, ClientForm } from '@/both/contract/clients'
import type { Form } from '@/both/contract/forms'
import { openStandaloneDialog } from '@/kit/dialogs'
import { t } from '@/i18n'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewFormsModal: true
  }
}

export type Questions = readonly { readonly question: string; readonly answer?: string }[]

export interface ShownForm {
  readonly title: string
  readonly questions: Questions
  readonly isAnswered?: boolean
  readonly automatic?: boolean
  /** The client for whom the trainer can enter answers. */
  readonly clientId?: string
}

/**
 * What the dialog shows: a new form, a form of the library to edit, a form to read, or a form in which the trainer
 * fills in a client's answers.
 */
export type OpenedForm =
  | { readonly mode: 'new' }
  | { readonly mode: 'edit'; readonly formId: string }
  | { readonly mode: 'read' | 'fill'; readonly form: ShownForm }
export const openedForm = shallowRef<OpenedForm>({ mode: 'new' })

const open = (opened: OpenedForm) => {
  openedForm.value = opened
  void openStandaloneDialog('viewFormsModal', () => import('./viewFormsModal.vue'))
}

export const openNewForm = () => open({ mode: 'new' })
/** Opens a form of the library to edit it. The form is read-only for users who may not edit it. */
export const openForm = (formId: string) => open({ mode: 'edit', formId })

/** Shows the questions of a form. With `clientId`, the trainer can enter the answers of this client. */
export const showForm = ({ name, questions, automatic }: Form, clientId?: string) =>
  open({ mode: 'read', form: { title: name, questions, automatic, clientId } })

/** Shows the answers of a client. */
export const openFormAnswers = ({ name = '', questions = [], formCompleted }: ClientForm) =>
  open({
    mode: 'read',
    form: { title: `${t('clients.groups.FORM')} ${name}`, questions, isAnswered: formCompleted },
  })
export const openInitialFormAnswers = ({ personalData }: Client) =>
  open({
    mode: 'read',
    form: {
      title: t('modals.viewinitialform.INITFORM'),
      questions: personalData.initialForm ?? [],
      isAnswered: personalData.initialFormCompleted,
    },
  })
