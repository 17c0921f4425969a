import type { App } from 'vue'
import type { Refusal } from '@/both/messages'
import { connection } from '@/core/connection'
import { Offline, Refused } from '@/core/connection/errors'
import { askToConfirm } from '@/core/ownEmail'
import { user } from '@/core/whoAmI'
import { findText, t } from '@/i18n'
import { PartlyDone } from '../actions/series'
import { LeftOpen } from './leftOpen'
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

/** The code chooses words in the language on screen; the server's own reason stands in for missing ones. */
const wordsOf = ({ code, reason, more }: Refused) => {
  const { wait, lacks, gone, tooLong: { field = '', most } = {} } = more
  if (gone) return goneText(gone)
  const label = field && findText(`fields.${field.toUpperCase()}`)
  if (label && most) return t('refusals.TOOLONGIN', { field: label, most })
  if (wait) return t('refusals.TOOMANYATTEMPTS', { wait: durationOf(wait) })
  if (lacks) return t('refusals.LACKSPERMISSION', { permission: t(`settings.colab.${lacks}.LABEL`) })
  return findText(`refusals.${code.toUpperCase()}`) ?? reason
}

/** A part of the application that is loaded when it is needed has not come. */
export const isMissingPart = (error: unknown) =>
  /dynamically imported module|module script|(styles|texts) at/i.test(String(error))

const hasLine = () => navigator.onLine && connection.state.value === 'online'

/** Why a call did not succeed, for people to read. */
export const reasonOf = (error: unknown): string => {
  if (error instanceof Refused) return wordsOf(error)
  if (error instanceof Offline) return t('kit.message.OFFLINE')
  if (error instanceof PartlyDone) {
    return t('kit.message.PARTLY', { done: error.done, total: error.total, reason: reasonOf(error.cause) })
  }
  if (isMissingPart(error)) return t(hasLine() ? 'kit.message.MISSINGPART' : 'kit.dialog.NOTOPENED')
  return t('kit.message.FAILED')
}

const sendLinkAgain = async () => {
  const { email } = user.value!
  try {
    await askToConfirm(email)
    showSuccess(t('home.profile.SENT'), email)
  } catch (error) {
    showRefusal(error)
  }
}

const wayOnFrom = (error: unknown): Toast['next'] => {
  // After an update of the application, an open page asks for parts that are gone. Something unsaved may stand in it.
  if (isMissingPart(error) && hasLine())
    return { label: t('kit.message.RELOAD'), run: () => location.reload() }
  if (error instanceof Refused && error.code === 'unconfirmed')
    return { label: t('home.profile.SENDAGAIN'), run: sendLinkAgain }
  return undefined
}

const seenTo = new WeakSet<object>()
/** For what is told, or mended, in another way: whoever has called gets the same error, and would tell it again. */
export const seeTo = (error: object) => void seenTo.add(error)

export const showRefusal = (error: unknown) => {
  if (error instanceof LeftOpen) return
  console.error(error)
  if (seenTo.has(error as object)) return
  toast(reasonOf(error), { kind: 'error', next: wayOnFrom(error) })
}

/** Before another try, so that the old reason does not stand beside its success. */
export const hideRefusal = (error: unknown) => hideToast(reasonOf(error))

/** A part that its screen loads later fails there without a word. */
export const tellMissingParts = ({ config }: App) => {
  config.errorHandler = error => (isMissingPart(error) ? showRefusal(error) : console.error(error))
}
