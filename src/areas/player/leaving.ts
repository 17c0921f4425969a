import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import type { Run } from './useRun'

/** Asks before a workout with series is left. */
export const mayLeave = async ({ event, isRunning, isSimple }: Run) => {
  if (!(event || isRunning) || isSimple) return true
  // A trainer begins anew from what is stored, which the client may have changed meanwhile.
  const staysHere = isRole('client') || !event?.completed
  const answer = await confirm({
    harmless: true,
    title: t('clients.clientside.swal.MOMENT'),
    text: t(staysHere ? 'clients.clientside.swal.MOMENTTEXT' : 'kit.form.DISCARDTEXT'),
    confirmLabel: t('clients.clientside.swal.EXITWORKOUT'),
  })
  return answer === 'confirmed'
}
