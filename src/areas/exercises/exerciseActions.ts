import { call } from '@/core/connection'
import { t } from '@/i18n'
import { askAndDo, confirm, showRefusal } from '@/kit/messages'

const ofWorkouts = (names: readonly string[]) =>
  [`${t('modals.viewexercise.REMEMBER')}:`, ...[...new Set(names)].map(name => `• ${name}`), ''].join('\n')

const sure = () => ({
  title: t('dashboard.swal.SURE'),
  cancelLabel: t('dashboard.swal.NOBACK'),
  confirmLabel: t('dashboard.swal.YESDELETE'),
})

/** Tells which workouts hold the exercise before it leaves the library. */
export const removeExercise = async (exerciseId: string) => {
  const workouts = await call('checklWorkoutsByExerciseId', exerciseId)
  const isRemoved = await askAndDo({
    ...sure(),
    text: (workouts.length ? ofWorkouts(workouts) : '') + t('library.activity.exercises.NOTRETURN'),
    action: () => call('removeExercise', exerciseId),
    success: { title: t('dashboard.swal.DELETE'), text: t('library.activity.exercises.DELETEOK') },
  })
  if (isRemoved && workouts.length) void call('updateExercisesInWorkouts', exerciseId).catch(showRefusal)
  return isRemoved
}

/** Takes back what waits for approval. */
export const rejectExercise = (exerciseId: string) =>
  askAndDo({
    ...sure(),
    text: t('modals.viewexercise.REJECTTEXT'),
    action: () => call('removeItemToValidate', exerciseId),
    success: { title: t('dashboard.swal.DELETE') },
  })

export const mayApprove = async () => {
  const answer = await confirm({
    title: t('library.nutrition.valcontent.VALEXERCISE'),
    cancelLabel: t('dashboard.swal.NOCANCEL'),
    confirmLabel: t('library.nutrition.valcontent.VALIDATEYES'),
    harmless: true,
  })
  return answer === 'confirmed'
}
