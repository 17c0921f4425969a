import { exercisesIn, seriesOf } from '@/areas/workouts'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import type { Recording } from './recording'
import type { Run } from './useRun'

const numbersIn = (recording: Recording, exerciseId: string) => {
  const found = recording.flatMap(exercisesIn).find(({ id }) => id === exerciseId)
  const series = found ? seriesOf(found) : []
  return series.map(text => text || '–').join(', ') || '–'
}

/**
 * Asks whose numbers count where trainer and client have noted the same, one after the other. Tells whether they can be
 * sent.
 */
export const settleNotes = async (run: Run) => {
  const isAlone = isRole('client') && !run.event?.completedByProfessional
  const twice = isAlone ? [] : run.twice()
  if (!twice.length) return true
  const text = twice
    .flatMap(exercisesIn)
    .flatMap(({ id, name }) => [
      name,
      t('kit.form.THEIRS', { value: numbersIn(run.workout?.exercises ?? [], id) }),
      t('kit.form.MINE', { value: numbersIn(run.recording, id) }),
    ])
  const answer = await confirm({
    title: t('kit.form.CHANGEDMEANWHILE'),
    text: text.join('\n'),
    confirmLabel: t('kit.form.KEEPMINE'),
    otherLabel: t('kit.form.KEEPTHEIRS'),
    harmless: true,
  })
  if (answer === 'dismissed') return false
  run.settleTwice(twice, answer === 'confirmed')
  return true
}
