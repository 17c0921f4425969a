import { call } from '@/core/connection'
import { t } from '@/i18n'
import { closeDialog } from '@/kit/dialogs'
import { useForm } from '@/kit/forms'
import { confirm, showSuccess } from '@/kit/messages'
import { openedForm, type Questions } from './openers'

/** Combines each question with its answer. */
export const combineAnswers = (questions: Questions, answers: readonly string[]) =>
  questions.map(({ question }, at) => ({ question, answer: answers[at] ?? '' }))

/**
 * Returns the answers that were kept on this device, in the order of the questions. The trainer may have changed the
 * questions since. Older versions of the application kept the answers without their questions.
 */
export const findAnswers = (questions: Questions, kept: Questions | readonly string[] = []) =>
  questions.map(({ question }, at) => {
    if (typeof kept[at] === 'string') return kept[at]
    const answered = kept as Questions
    return [answered[at], ...answered].find(each => each?.question === question)?.answer ?? ''
  })

/**
 * Returns the text of the confirmation before sending. If questions are unanswered, the text starts with their number.
 */
export const confirmationText = (answers: readonly string[], text: string) => {
  const count = answers.filter(answer => !answer.trim()).length
  if (!count) return text
  const missing = count === 1 ? t('modals.forms.UNANSWEREDONE') : t('modals.forms.UNANSWERED', { count })
  return `${missing} ${text}`
}

const shownForm = () => ('form' in openedForm.value ? openedForm.value.form : undefined)

/** The form in which a trainer records a client's answers. */
export const useAnswersForClient = () => {
  // Keeps the questions with the answers, because another user may change the questions in the library while the
  // trainer types.
  const initialValues = () => {
    const questions = shownForm()?.questions ?? []
    return { questions, answers: questions.map(() => '') }
  }
  const form = useForm(initialValues, {
    about: () => !!shownForm() && [shownForm()!.clientId, shownForm()!.title].join(' '),
    save({ questions, answers }) {
      const { title: name, clientId } = shownForm()!
      return call('sendCompletedFormFromPT', clientId!, {
        name,
        questions: combineAnswers(questions, answers),
      })
    },
    async saved() {
      await closeDialog('viewFormsModal')
      showSuccess(t('dashboard.swal.GREAT'), t('modals.forms.FORMSAVEDTEXT'))
    },
  })
  const send = async () => {
    const answer = await confirm({
      title: t('kit.message.QUESTION', { action: t('modals.forms.SAVEANSWERS') }),
      text: confirmationText(form.values.answers, t('modals.forms.SENDTEXT')),
      confirmLabel: t('clients.clientside.SAVE'),
      harmless: true,
    })
    if (answer === 'confirmed') await form.submit()
  }
  return { form, send }
}
