import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import { keptDraft, keptRecording } from './keptRun'
import type { Run } from './useRun'

/** A result that was only looked at: nothing of it waits on this device. */
const isAsStored = ({ event, taskId }: Run) =>
  !!event?.completed && !keptRecording(taskId) && !Object.keys(keptDraft(taskId)).length

/** Asks before a workout with series is left. */
export const mayLeave = async (run: Run) => {
  const { event, isRunning, isSimple } = run
  if (!(event || isRunning) || isSimple || isAsStored(run)) return true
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
