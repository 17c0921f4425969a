import { shallowReactive } from 'vue'
import { showMessages } from './showMessages'

export type ToastKind = 'info' | 'success' | 'error'

/** A button in a toast, for example to open what was just created. */
interface NextStep {
  label: string
  run: () => unknown
}

export interface Toast {
  key: number
  title?: string
  text: string
  kind: ToastKind
  next?: NextStep
  shownAt: number
}

let lastKey = 0
export const toasts = shallowReactive<Toast[]>([])

export const removeToast = (toast: Toast) => {
  const place = toasts.indexOf(toast)
  if (place >= 0) toasts.splice(place, 1)
}

/**
 * Whether a toast does not disappear by itself. Users need time to understand an error, and to decide on a next step.
 */
export const staysOpen = ({ kind, next }: Toast) => kind === 'error' || !!next

/** In ms. A toast that was visible for a shorter time counts as unread. */
const MIN_VISIBLE_TIME = 2000
/** The same for a toast with a next step. Later, it would only cover other buttons. */
const MIN_TIME_TO_DECIDE = 10_000
/**
 * Removes the toasts that were visible for long enough, except errors. Called at every click, which shows that the user
 * has continued.
 */
export const removeReadToasts = () =>
  toasts
    .filter(({ kind }) => kind !== 'error')
    .filter(({ next, shownAt }) => Date.now() - shownAt > (next ? MIN_TIME_TO_DECIDE : MIN_VISIBLE_TIME))
    .forEach(removeToast)

export const hideToast = (text: string) => toasts.filter(shown => shown.text === text).forEach(removeToast)

/** Call this before you repeat an action that has failed. */
export const hideErrors = () => toasts.filter(({ kind }) => kind === 'error').forEach(removeToast)

/** Shows a toast. It replaces a toast with the same text, so that ten clicks do not show ten toasts. */
export const toast = (text: string, options: Partial<Omit<Toast, 'key' | 'text' | 'shownAt'>> = {}) => {
  showMessages()
  hideToast(text)
  const shown: Toast = { key: ++lastKey, text, kind: 'info', shownAt: Date.now(), ...options }
  toasts.push(shown)
  return shown
}

/** Shows a success as a toast. Removes older success toasts, because they may no longer be true. */
export const showSuccess = (title: string, text?: string, next?: NextStep) => {
  toasts.filter(({ kind }) => kind === 'success').forEach(removeToast)
  if (text) toast(text, { title, kind: 'success', next })
  else toast(title, { kind: 'success', next })
}
