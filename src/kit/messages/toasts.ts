import { shallowReactive } from 'vue'
import { showMessages } from './region'

export type ToastKind = 'info' | 'success' | 'error'

/** What can be done next, such as going to what was made. */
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

/** A failure has to be understood, and a next step decided on: both stay until somebody closes them. */
export const stays = ({ kind, next }: Toast) => kind === 'error' || !!next

const LEAST_TIME = 2000
/** With the next press, whoever has gone on has seen the rest. */
export const dropRead = () =>
  toasts.filter(shown => !stays(shown) && Date.now() - shown.shownAt > LEAST_TIME).forEach(removeToast)

export const hideToast = (text: string) => toasts.filter(shown => shown.text === text).forEach(removeToast)

/** Before another try, so that the old reasons do not stand beside its success. */
export const hideErrors = () => toasts.filter(({ kind }) => kind === 'error').forEach(removeToast)

/** The same text shown again replaces the first, so that ten taps do not pile up ten toasts. */
export const toast = (text: string, options: Partial<Omit<Toast, 'key' | 'text' | 'shownAt'>> = {}) => {
  showMessages()
  hideToast(text)
  const shown: Toast = { key: ++lastKey, text, kind: 'info', shownAt: Date.now(), ...options }
  toasts.push(shown)
  return shown
}

/** Covers nothing, and nobody has to wait for it. What was done before is old news, and may be true no more. */
export const showSuccess = (title: string, text?: string, next?: NextStep) => {
  toasts.filter(({ kind }) => kind === 'success').forEach(removeToast)
  if (text) toast(text, { title, kind: 'success', next })
  else toast(title, { kind: 'success', next })
}
