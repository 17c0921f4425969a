/** Turns errors into messages for users. Most callers only need `showError`. */
import type { App } from 'vue'
import type { Refusal } from '@/both/messages'
import { connection } from '@/core/connection'
import { Offline, Refused } from '@/core/connection/errors'
import { askToConfirm } from '@/core/ownEmail'
import { user } from '@/core/whoAmI'
import { findText, t } from '@/i18n'
import { PartlyDone } from '../actions/series'
import { Canceled } from './canceled'
import { hideToast, showSuccess, toast, type Toast } from './toasts'

const MINUTE = 60
const durationOf = (seconds: number) =>
  seconds < 2 * MINUTE ? `${seconds} s` : `${Math.ceil(seconds / MINUTE)} min`

const goneText = ({ places: { length: count }, of }: NonNullable<Refusal['gone']>) => {
  const left = of - count
  const who = count === 1 ? t('refusals.GONEONE') : t('refusals.GONE', { count })
  if (!left) return `${who} ${t('refusals.LEFTNOBODY')}`
  return `${who} ${left === 1 ? t('refusals.LEFTONE') : t('refusals.LEFT', { count: left })}`
}

/**
 * Returns the text for the error's code in the user's language. If this text is missing, returns the server's own text,
 * or asks the user to reload the page.
 */
const textOfRefusal = ({ code, reason, more }: Refused) => {
  const { wait, lacks, gone, tooLong: { field = '', most } = {} } = more
  if (gone) return goneText(gone)
  const label = field && findText(`fields.${field.toUpperCase()}`)
  if (label && most) return t('refusals.TOOLONGIN', { field: label, most })
  if (wait) return t('refusals.TOOMANYATTEMPTS', { wait: durationOf(wait) })
  if (lacks) return t('refusals.LACKSPERMISSION', { permission: t(`settings.colab.${lacks}.LABEL`) })
  // The server may be newer than this page, and use codes that have no text here yet.
  const otherText = reason === code ? t('refusals.UNKNOWNNAME') : reason
  return findText(`refusals.${code.toUpperCase()}`) ?? otherText
}

/** Returns whether code, styles or texts that are loaded on demand could not be loaded. */
export const isMissingPart = (error: unknown) =>
  /dynamically imported module|module script|(styles|texts) at/i.test(String(error))

const isOnline = () => navigator.onLine && connection.state.value === 'online'

/** Returns why a call has failed, as a text for users. */
export const reasonOf = (error: unknown): string => {
  if (error instanceof Refused) return textOfRefusal(error)
  if (error instanceof Offline) return t('kit.message.OFFLINE')
  if (error instanceof PartlyDone) {
    return t('kit.message.PARTLY', { done: error.done, total: error.total, reason: reasonOf(error.cause) })
  }
  if (isMissingPart(error)) return t(isOnline() ? 'kit.message.MISSINGPART' : 'kit.dialog.NOTOPENED')
  return t('kit.message.FAILED')
}

const sendLinkAgain = async () => {
  const { email } = user.value!
  try {
    await askToConfirm(email)
    showSuccess(t('home.profile.SENT'), email)
  } catch (error) {
    showError(error)
  }
}

const nextStepFor = (error: unknown): Toast['next'] => {
  // After an update of the application, an open page may ask for files that no longer exist. The user decides when to
  // reload, because there may be unsaved input.
  if (isMissingPart(error) && isOnline())
    return { label: t('kit.message.RELOAD'), run: () => location.reload() }
  if (error instanceof Refused && error.code === 'unconfirmed')
    return { label: t('home.profile.SENDAGAIN'), run: sendLinkAgain }
  return undefined
}

const handledErrors = new WeakSet<object>()
/** Marks an error that is already shown or handled, so that `showError` does not show it again. */
export const markAsHandled = (error: object) => void handledErrors.add(error)

/**
 * Shows an error as a toast, with a button if the user can do something about it. Shows nothing if the user has
 * canceled a question.
 */
export const showError = (error: unknown) => {
  if (error instanceof Canceled) return
  console.error(error)
  if (handledErrors.has(error as object)) return
  toast(reasonOf(error), { kind: 'error', next: nextStepFor(error) })
}

/** Removes the toast of an error. Call this before you repeat the action that has failed. */
export const hideError = (error: unknown) => hideToast(reasonOf(error))

/** Shows an error if a component that is loaded on demand cannot be loaded. Vue alone would only log it. */
export const showLoadErrors = ({ config }: App) => {
  config.errorHandler = error => (isMissingPart(error) ? showError(error) : console.error(error))
}
