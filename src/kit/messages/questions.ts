import { shallowReactive, watch } from 'vue'
import { t } from '@/i18n'
import { openDialog } from '../dialogs/stack'
import { showMessages } from './region'
import { showSuccess } from './toasts'

export type MessageIcon = 'success' | 'info' | 'warning' | 'attention' | 'error'
/** Agreed to (and done, when there was something to do), answered with the other deed, or left without an answer. */
export type Outcome = 'confirmed' | 'other' | 'dismissed'

export interface Question {
  id: `message${number}`
  title: string
  text?: string
  /** In its place where something has come meanwhile, which is told first. */
  textWithNews?: string
  icon: MessageIcon
  /** Names the deed. A message that only waits to be read has none. */
  confirmLabel?: string
  /** Names a second answer that does something, too. Without one, a question is left by the same words everywhere. */
  otherLabel?: string
  /** Where "back" could mean the deed itself. */
  backLabel?: string
  /** What is confirmed can be undone: the button is not red. */
  harmless?: boolean
  /** Runs on confirming; the question stays open, and busy, until it has succeeded. */
  action?: () => Promise<unknown>
  answer: (outcome: Outcome) => void
}

let lastId = 0
export const questions = shallowReactive<Question[]>([])

/** Waits until no other message is shown; a screen that is left meanwhile no longer asks. */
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

/** A message that waits until it has been read. */
export const alertMessage = async (title: string, text?: string) => {
  await ask({ title, text, icon: 'info', harmless: true })
}

export interface Confirmation extends Pick<
  Question,
  'text' | 'textWithNews' | 'otherLabel' | 'backLabel' | 'harmless' | 'action'
> {
  confirmLabel: string
  /** The name of what the deed is done to. */
  about?: string
  /** Where the deed and that name don't make the question. */
  title?: string
  icon?: MessageIcon
}

const questionOf = (deed: string, name?: string) =>
  name ? t('kit.message.QUESTIONABOUT', { deed, name }) : t('kit.message.QUESTION', { deed })

export const confirm = ({ about, title, ...confirmation }: Confirmation) =>
  ask({ icon: 'warning', title: title ?? questionOf(confirmation.confirmLabel, about), ...confirmation })

interface Deed extends Confirmation {
  action: () => Promise<unknown>
  /** What is said once it is done. */
  success: { title: string; text?: string }
}

/** Asks, does it once it is agreed to, and says so. Tells whether it was done. */
export const askAndDo = async ({ success, ...question }: Deed) => {
  const isDone = (await confirm(question)) === 'confirmed'
  if (isDone) showSuccess(success.title, success.text)
  return isDone
}
