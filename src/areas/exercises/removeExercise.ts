import { removeItem } from '@/areas/library'
import { Exercises } from '@/collections'
import { call } from '@/core/connection'
import { selectByLang } from '@/core/helpers/lang'
import { t } from '@/i18n'

const workoutsText = (names: readonly string[]) =>
  [`${t('modals.viewexercise.REMEMBER')}:`, ...[...new Set(names)].map(name => `• ${name}`), ''].join('\n')

/**
 * Removes an exercise after a confirmation, which names the workouts that contain the exercise. Returns whether the
 * exercise was removed.
 */
export const removeExercise = async (exerciseId: string) => {
  const workouts = await call('checklWorkoutsByExerciseId', exerciseId)
  return removeItem({
    id: exerciseId,
    about: selectByLang(Exercises.findOne(exerciseId)?.name),
    text: (workouts.length ? workoutsText(workouts) : '') + t('library.activity.exercises.NOTRETURN'),
    removed: t('library.activity.exercises.DELETEOK'),
    action: version => call('removeExercise', exerciseId, version),
  })
}
