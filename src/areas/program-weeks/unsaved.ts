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
