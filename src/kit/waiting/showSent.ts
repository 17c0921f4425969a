import { t } from '@/i18n'
import { hideToast, showSuccess, toast } from '../messages'

/** Tells the user that the input is stored on this device, and will be sent automatically. */
export const showWillBeSent = () => toast(t('kit.waiting.KEPTTEXT'), { title: t('kit.waiting.KEPT') })

/** Tells the user that the input was saved (`hasArrived`), or that it will be sent later. */
export const showSaved = (hasArrived: boolean, title: string, text: string) =>
  hasArrived ? showSuccess(title, text) : showWillBeSent()

/** Tells the user which form (`place`) contains the content of a canceled item. */
export const showReturned = (place: string) => {
  hideToast(t('kit.waiting.KEPTTEXT'))
  toast(t('kit.waiting.TAKENBACK', { place }))
}
