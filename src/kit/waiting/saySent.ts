import { t } from '@/i18n'
import { hideToast, showSuccess, toast } from '../messages'

/** Says that something is stored on this device, and will be sent without the user having to wait. */
export const sayKept = () => toast(t('kit.waiting.KEPTTEXT'), { title: t('kit.waiting.KEPT') })

/** Says that something was saved, or that it will be sent later. */
export const saySent = (hasArrived: boolean, title: string, text: string) =>
  hasArrived ? showSuccess(title, text) : sayKept()

/** Says in which form the user finds an item that was taken back from the outbox. */
export const sayTakenBack = (place: string) => {
  hideToast(t('kit.waiting.KEPTTEXT'))
  toast(t('kit.waiting.TAKENBACK', { place }))
}
