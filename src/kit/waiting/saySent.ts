import { t } from '@/i18n'
import { showBriefly, showSuccess } from '../messages'

/** Says that something is stored, or that it waits on this device, and needs nobody to wait with it. */
export const saySent = (hasArrived: boolean, title: string, text: string) =>
  hasArrived
    ? showSuccess(title, text)
    : showBriefly(t('kit.waiting.KEPT'), t('kit.waiting.KEPTTEXT'), 'info', 4000)
