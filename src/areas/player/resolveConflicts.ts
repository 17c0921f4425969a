import { exercisesIn, seriesOf } from '@/areas/workouts'
import type { WorkoutItem } from '@/both/contract/workouts'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import type { Recording } from './recording'
import type { Run } from './useRun'

const statusOf = (item: WorkoutItem) => (item.type === 'block' ? undefined : item.status)
/** Returns the status with the same words as the buttons in `StatusButtons.vue`. */
const statusText = (item: WorkoutItem) => {
  if (statusOf(item) === 'missed') return t('modals.viewworkout.UNREALIZED')
  return statusOf(item) === 'completed' && t('clients.clientside.COMPLETED')
}

const resultText = (recording: Recording, exerciseId: string, withStatus: boolean) => {
  const isWanted = ({ id }: { id: string }) => id === exerciseId
  const item = recording.find(item => exercisesIn(item).some(isWanted))
  if (!item) return '–'
  const series = exercisesIn(item).filter(isWanted).flatMap(seriesOf)
  const numbers = series.map(text => text || '–').join(', ')
  return [withStatus && statusText(item), numbers].filter(Boolean).join(' · ') || '–'
}

/**
 * The trainer and the client may both record the same workout. If their values differ, asks the user whose values to
 * keep. Returns false if the user cancels. The result must not be sent in this case.
 */
export const resolveConflicts = async (run: Run) => {
  const isOnlyRecorder = isRole('client') && !run.event?.completedByProfessional
  const conflicts = isOnlyRecorder ? [] : run.findConflicts()
  if (!conflicts.length) return true
  const text = conflicts.flatMap(item =>
    exercisesIn(item).flatMap(({ id, name }) => {
      const versions = [run.workout?.exercises ?? [], run.recording]
      const [theirs, mine] = versions.map(items => resultText(items, id, !!statusOf(item)))
      if (theirs === mine) return []
      return [name, t('kit.form.THEIRS', { value: theirs }), t('kit.form.MINE', { value: mine })]
    }),
  )
  const answer = await confirm({
    title: t('kit.form.CHANGEDMEANWHILE'),
    text: text.join('\n'),
    confirmLabel: t('kit.form.KEEPMINE'),
    otherLabel: t('kit.form.KEEPTHEIRS'),
    harmless: true,
  })
  if (answer === 'dismissed') return false
  run.settleConflicts(conflicts, answer === 'confirmed')
  return true
}
