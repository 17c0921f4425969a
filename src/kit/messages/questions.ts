import { shallowReactive, watch } from 'vue'
import { t } from '@/i18n'
import { openDialog } from '../dialogs/stack'
import { showMessages } from './showMessages'
import { showSuccess } from './toasts'

export type MessageIcon = 'success' | 'info' | 'warning' | 'attention' | 'error'
/**
 * `confirmed`: the user has agreed, and the action has succeeded if there is one. `other`: the second answer was
 * chosen. `dismissed`: the question was closed without an answer.
 */
export type Outcome = 'confirmed' | 'other' | 'dismissed'

export interface Question {
  id: `message${number}`
  title: string
  text?: string
  /** Replaces `text` if the question is asked again because something has changed (see `news.ts`). */
  textWithNews?: string
  icon: MessageIcon
  /** The label of the main button, which names the action. Undefined for messages that ask nothing. */
  confirmLabel?: string
  /** The label of a second answer, such as "Discard". Default: a "Back" button, which only closes the question. */
  otherLabel?: string
  /** Replaces the label "Back", if users could think that this button runs the action. */
  backLabel?: string
  /** Whether the action can be undone. The button is then not red. */
  harmless?: boolean
  /** Runs when the user confirms. The question stays open and busy until the action has succeeded. */
  action?: () => Promise<unknown>
  answer: (outcome: Outcome) => void
}

let lastId = 0
export const questions = shallowReactive<Question[]>([])

/** Runs `act` as soon as no question is open. If the calling component is unmounted before, `act` does not run. */
export const afterMessages = (act: () => unknown) => {
  if (questions.length) watch(() => !questions.length, act, { once: true })
  else void act()
}

const ask = (question: Omit<Question, 'id' | 'answer'>) =>
  new Promise<Outcome>(resolve => {
    showMessages()
    const id = `message${++lastId}` as const
    const answer = (outcome: Outcome) => {
      questions.splice(
        questions.findIndex(shown => shown.id === id),
        1,
      )
      resolve(outcome)
    }
    questions.push({ ...question, id, answer })
    openDialog(id)
  })

/** Shows a message with one button, and resolves when the user has closed it. */
export const alertMessage = async (title: string, text?: string) => {
  await ask({ title, text, icon: 'info', harmless: true })
}

export interface Confirmation extends Pick<
  Question,
  'text' | 'textWithNews' | 'otherLabel' | 'backLabel' | 'harmless' | 'action'
> {
  confirmLabel: string
  /** The name of the thing that the action changes, such as a client's name. It becomes part of the question. */
  about?: string
  /** The question itself. Default: made of `confirmLabel` and `about`. */
  title?: string
  icon?: MessageIcon
}

const questionOf = (action: string, name?: string) =>
  name ? t('kit.message.QUESTIONABOUT', { action, name }) : t('kit.message.QUESTION', { action })

/** Asks a question and resolves with the answer. Pass the `action`, or run it after the answer. */
export const confirm = ({ about, title, ...confirmation }: Confirmation) =>
  ask({ icon: 'warning', title: title ?? questionOf(confirmation.confirmLabel, about), ...confirmation })

interface ConfirmedAction extends Confirmation {
  action: () => Promise<unknown>
  success: { title: string; text?: string }
}

/**
 * Asks for confirmation, runs the action, and shows that it has succeeded. Resolves with whether the action was done.
 */
export const askAndDo = async ({ success, ...question }: ConfirmedAction) => {
  const isDone = (await confirm(question)) === 'confirmed'
  if (isDone) showSuccess(success.title, success.text)
  return isDone
}
