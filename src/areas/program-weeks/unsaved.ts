import { Refused } from '@/core/connection'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'

interface Left {
  programId: string
  name: string
}
/** Asks whether to go on with what was left unsaved; closing the question leaves it for the next time. */
export const offerToGoOn = async (
  left: Left | undefined,
  goOn: (programId: string) => unknown,
  forget: (programId: string) => unknown,
) => {
  if (!left) return
  const { programId, name } = left
  const answer = await confirm({
    icon: 'info',
    harmless: true,
    title: t(
      programId === 'new' ? 'library.nutrition.programs.NOTSAVE' : 'library.nutrition.programs.NOTSAVEEDIT',
    ),
    text: t('library.nutrition.programs.CONTINUE', { name: name || t('library.activity.workouts.NONAME') }),
    cancelLabel: t('kit.form.DISCARD'),
    confirmLabel: t('profileprof.complete.CONTINUE'),
  })
  if (answer === 'confirmed') await goOn(programId)
  if (answer === 'refused') forget(programId)
}

const isWantedAnew = async () => {
  const answer = await confirm({
    title: t('modals.viewevent.PROGRAMGONE'),
    text: t('library.nutrition.programs.SAVEANEW'),
    cancelLabel: t('dashboard.swal.NOBACK'),
    confirmLabel: t('library.nutrition.programs.YESANEW'),
    harmless: true,
  })
  return answer === 'confirmed'
}
/** Somebody may have deleted the program meanwhile: then it can be stored as a new one. */
export const updateOrCreate = async <Result>(
  update: () => Promise<Result>,
  create: () => Promise<Result>,
) => {
  try {
    return await update()
  } catch (error) {
    const isGone = error instanceof Refused && error.code === 'notFound'
    if (!isGone || !(await isWantedAnew())) throw error
    return create()
  }
}
