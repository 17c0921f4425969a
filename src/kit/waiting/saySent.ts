import { t } from '@/i18n'
import { hideToast, showSuccess, toast } from '../messages'

/** Says that something waits on this device, and needs nobody to wait with it. */
export const sayKept = () => toast(t('kit.waiting.KEPTTEXT'), { title: t('kit.waiting.KEPT') })

/** Says that something is stored, or that it waits. */
export const saySent = (hasArrived: boolean, title: string, text: string) =>
  hasArrived ? showSuccess(title, text) : sayKept()

/** Says where to find what is not sent after all. */
export const sayTakenBack = (place: string) => {
  hideToast(t('kit.waiting.KEPTTEXT'))
  toast(t('kit.waiting.TAKENBACK', { place }))
}
