import { waitingAt } from '@/core/outbox/waiting'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import { hasNotes, isUnchanged } from './keptRun'
import type { Run } from './useRun'
import { placeOfResult } from './waitingResult'

/** A result that was only looked at, also while it waits for a line. */
const isAsSaved = ({ event, taskId }: Run) =>
  (!!event?.completed && !hasNotes(taskId)) ||
  waitingAt(placeOfResult(taskId)).some(result => isUnchanged(taskId, result))

/** Asks before a workout with series is left. */
export const mayLeave = async (run: Run) => {
  const { event, isRunning, isSimple } = run
  if (!(event || isRunning) || isSimple || isAsSaved(run)) return true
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
