import { removeItem } from '@/areas/library'
import { Workouts } from '@/collections'
import { call } from '@/core/connection'
import { t } from '@/i18n'

/** Removes a workout from the library after asking for confirmation. Returns whether the workout was removed. */
export const removeWorkout = (workoutId: string) =>
  removeItem({
    id: workoutId,
    about: Workouts.findOne(workoutId)?.name,
    text: t('library.activity.workouts.NOTRETURN'),
    removed: t('library.activity.workouts.DELETEOK'),
    action: version => call('removeWorkout', workoutId, version),
  })
