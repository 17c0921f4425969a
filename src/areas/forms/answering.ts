import { call } from '@/core/connection'
import { t } from '@/i18n'
import { closeDialog } from '@/kit/dialogs'
import { useForm } from '@/kit/forms'
import { confirm, showSuccess } from '@/kit/messages'
import { openedForm, type Questions } from './openers'

/** The questions with what was typed to each. */
export const answered = (questions: Questions, answers: readonly string[]) =>
  questions.map(({ question }, at) => ({ question, answer: answers[at] ?? '' }))

/** What is said before answers are sent, and first how many are missing. */
export const beforeSending = (answers: readonly string[], text: string) => {
  const count = answers.filter(answer => !answer.trim()).length
  if (!count) return text
  const missing = count === 1 ? t('modals.forms.UNANSWEREDONE') : t('modals.forms.UNANSWERED', { count })
  return `${missing} ${text}`
}

const shownForm = () => ('form' in openedForm.value ? openedForm.value.form : undefined)

/** A form that the trainer fills in together with the client. */
export const useAnswersForClient = () => {
  // What was answered stays with its question, even if the form asks others by now.
  const firstValues = () => {
    const questions = shownForm()?.questions ?? []
    return { questions, answers: questions.map(() => '') }
  }
  const form = useForm(firstValues, {
    about: () => !!shownForm() && [shownForm()!.clientId, shownForm()!.title].join(' '),
    save({ questions, answers }) {
      const { title: name, clientId } = shownForm()!
      return call('sendCompletedFormFromPT', clientId!, { name, questions: answered(questions, answers) })
    },
    async saved() {
      await closeDialog('viewFormsModal')
      showSuccess(t('dashboard.swal.GREAT'), t('modals.forms.FORMSAVEDTEXT'))
    },
  })
  const send = async () => {
    const answer = await confirm({
      text: beforeSending(form.values.answers, t('modals.forms.SENDTEXT')),
      confirmLabel: t('clients.clientside.information.SEND'),
      harmless: true,
    })
    if (answer === 'confirmed') await form.submit()
  }
  return { form, send }
}
