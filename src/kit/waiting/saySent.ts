import { t } from '@/i18n'
import { showSuccess, toast } from '../messages'

/** Says that something waits on this device, and needs nobody to wait with it. */
export const sayKept = () => toast(t('kit.waiting.KEPTTEXT'), { title: t('kit.waiting.KEPT') })

/** Says that something is stored, or that it waits. */
export const saySent = (hasArrived: boolean, title: string, text: string) =>
  hasArrived ? showSuccess(title, text) : sayKept()
