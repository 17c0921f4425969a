import { shallowReactive, watch } from 'vue'
import { openDialog } from '../dialogs/stack'
import { showMessages } from './region'
import { showSuccess } from './toasts'

export type MessageIcon = 'success' | 'info' | 'warning' | 'attention' | 'error'
/** Agreed to (and done, when there was something to do), answered with no, or closed without an answer. */
export type Outcome = 'confirmed' | 'refused' | 'dismissed'

export interface Question {
  id: `message${number}`
  title: string
  text?: string
  icon: MessageIcon
  confirmLabel?: string
  cancelLabel?: string
  /** What is confirmed can be undone: the button is not red. */
  harmless?: boolean
  /** Both answers do something: a third way out is shown. */
  canBeLeft?: boolean
  /** Runs on confirming; the question stays open, and busy, until it has succeeded. */
  action?: () => Promise<unknown>
  buttons: 'confirm' | 'both'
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
export const alertMessage = async (title: string, text?: string, icon: MessageIcon = 'info') => {
  await ask({ title, text, icon, harmless: true, buttons: 'confirm' })
}

export type Confirmation = Pick<
  Question,
  'title' | 'text' | 'confirmLabel' | 'cancelLabel' | 'harmless' | 'canBeLeft' | 'action'
> & { icon?: MessageIcon }

export const confirm = (confirmation: Confirmation) =>
  ask({ icon: 'warning', ...confirmation, buttons: 'both' })

interface Deed extends Confirmation {
  action: () => Promise<unknown>
  /** What is said once it is done: beside the page, or with `waits` until it has been read. */
  success: { title: string; text?: string; waits?: boolean }
}

/** Asks, does it once it is agreed to, and says so. Tells whether it was done. */
export const askAndDo = async ({ success: { title, text, waits }, ...question }: Deed) => {
  const isDone = (await confirm(question)) === 'confirmed'
  if (isDone && waits) void alertMessage(title, text, 'success')
  else if (isDone) showSuccess(title, text)
  return isDone
}
