import { waitingAt } from '@/core/outbox/waiting'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import { hasNotes, isUnchangedSinceSent } from './runStorage'
import type { Run } from './useRun'
import { placeOfResult } from './resultInOutbox'

/** Results that wait for a connection are treated as saved. */
const hasNoUnsavedChanges = ({ event, taskId }: Run) =>
  (!!event?.completed && !hasNotes(taskId)) ||
  waitingAt(placeOfResult(taskId)).some(result => isUnchangedSinceSent(taskId, result))

/**
 * Asks for confirmation before the user leaves a workout whose result is not saved. Returns whether the user may leave.
 * Simple workouts have no results to lose, so there is no question.
 */
export const confirmLeaving = async (run: Run) => {
  const { event, isRunning, isSimple } = run
  if (!(event || isRunning) || isSimple || hasNoUnsavedChanges(run)) return true
  // Trainers lose their changes to a completed workout: `openWorkoutRecording` discards them when the workout is opened
  // again.
  const keepsChanges = isRole('client') || !event?.completed
  const answer = await confirm({
    harmless: true,
    title: t('clients.clientside.swal.MOMENT'),
    text: t(keepsChanges ? 'clients.clientside.swal.MOMENTTEXT' : 'kit.form.DISCARDTEXT'),
    confirmLabel: t('clients.clientside.swal.EXITWORKOUT'),
  })
  return answer === 'confirmed'
}
