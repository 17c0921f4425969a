import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import type { Run } from './useRun'

/** Asks before a workout with series is left. What was recorded stays on the device either way. */
export const mayLeave = async ({ event, isSimple }: Run) => {
  if (!event || isSimple) return true
  const answer = await confirm({
    harmless: true,
    title: t('clients.clientside.swal.MOMENT'),
    text: t('clients.clientside.swal.MOMENTTEXT'),
    cancelLabel: t('dashboard.swal.CANCEL'),
    confirmLabel: t('clients.clientside.swal.EXITWORKOUT'),
  })
  return answer === 'confirmed'
}
