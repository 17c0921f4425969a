import { computed } from 'vue'
import { call } from '@/core/connection'
import { sessionKeys } from '@/core/session'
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
 * questions since the client answered them. Questions with the same text get their answers in the same order.
 */
const findAnswers = (
  questions: Questions,
  answers: readonly string[] = [],
  answeredQuestions: Questions = questions,
) => {
  const unused = new Set(combineAnswers(answeredQuestions, answers))
  return questions.map(({ question }) => {
    const found = [...unused].find(each => each.question === question)
    if (found) unused.delete(found)
    return found?.answer ?? ''
  })
}

const onDevice = { keep: 'account', everywhere: true, isWork: true } as const
const drafts = sessionKeys<readonly string[]>('form-answers-', onDevice)
/** Separate from the answers, because windows that still run an older version read and write only the answers. */
const answeredQuestions = sessionKeys<Questions>('form-questions-', onDevice)

/**
 * Keeps the typed answers on this device, so that a phone call or a locked screen does not lose them. They are kept
 * under the first of the ids, and found under all of them.
 */
export const useKeptAnswers = (questions: () => Questions, draftIds: () => readonly string[]) => {
  const answers = computed({
    get() {
      const id = draftIds().find(each => drafts(each).value) ?? draftIds()[0]!
      return findAnswers(questions(), drafts(id).value, answeredQuestions(id).value)
    },
    set(newAnswers) {
      const id = draftIds()[0]!
      answeredQuestions(id).set(questions())
      drafts(id).set(newAnswers)
    },
  })
  const forgetAnswers = () => {
    for (const id of draftIds()) [drafts(id), answeredQuestions(id)].forEach(kept => kept.clear())
  }
  return { answers, forgetAnswers }
}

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
