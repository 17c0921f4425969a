import { call } from '@/core/connection'
import { t } from '@/i18n'
import { closeDialog } from '@/kit/dialogs'
import { useForm } from '@/kit/forms'
import { askAndDo } from '@/kit/messages'
import { openedForm, type Questions } from './openers'

/** The questions with what was typed to each. */
export const answered = (questions: Questions, answers: readonly string[]) =>
  questions.map(({ question }, at) => ({ question, answer: answers[at] ?? '' }))

const shownForm = () => ('form' in openedForm.value ? openedForm.value.form : undefined)

/** A form that the trainer fills in together with the client. */
export const useAnswersForClient = () => {
  const form = useForm(() => ({ answers: (shownForm()?.questions ?? []).map(() => '') }), {
    async save({ answers }) {
      const { title: name, questions, clientId } = shownForm()!
      return askAndDo({
        title: t('dashboard.swal.SURE'),
        text: t('modals.forms.SENDTEXT'),
        cancelLabel: t('dashboard.swal.NOBACK'),
        confirmLabel: t('clients.clientside.swal.SEND'),
        harmless: true,
        action: () =>
          call('sendCompletedFormFromPT', clientId!, { name, questions: answered(questions, answers) }),
        success: { title: t('dashboard.swal.GREAT'), text: t('modals.forms.FORMSAVEDTEXT') },
      })
    },
    saved: isSent => isSent && closeDialog('viewFormsModal'),
  })
  return form
}
