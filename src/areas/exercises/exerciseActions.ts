import { call } from '@/core/connection'
import { t } from '@/i18n'
import { confirm, showRefusal } from '@/kit/messages'

const ofWorkouts = (names: readonly string[]) =>
  [`${t('modals.viewexercise.REMEMBER')}:`, ...[...new Set(names)].map(name => `• ${name}`), ''].join('\n')

/** Tells which workouts hold the exercise before it leaves the library, or the queue of those that wait. */
export const removeExercise = async (exerciseId: string, waits: boolean) => {
  const workouts = waits ? [] : await call('checklWorkoutsByExerciseId', exerciseId)
  const answer = await confirm({
    title: t('dashboard.swal.SURE'),
    text: (workouts.length ? ofWorkouts(workouts) : '') + t('library.activity.exercises.NOTRETURN'),
    cancelLabel: t('dashboard.swal.NOBACK'),
    confirmLabel: t('dashboard.swal.YESDELETE'),
    action: () => call(waits ? 'removeItemToValidate' : 'removeExercise', exerciseId),
  })
  if (answer !== 'confirmed') return false
  if (workouts.length) void call('updateExercisesInWorkouts', exerciseId).catch(showRefusal)
  return true
}

export const mayApprove = async () =>
  (await confirm({
    title: t('library.nutrition.valcontent.VALEXERCISE'),
    cancelLabel: t('dashboard.swal.NOCANCEL'),
    confirmLabel: t('library.nutrition.valcontent.VALIDATEYES'),
    harmless: true,
  })) === 'confirmed'
