import { call } from '@/core/connection'
import { go } from '@/core/routing'
import { t } from '@/i18n'
import { showSuccess } from '@/kit/messages'

/** Copies the program and opens the copy. */
export const duplicateProgram = async (id: string) => {
  const programId = await call('duplicateProgramWorkout', id)
  showSuccess(t('library.nutrition.programs.DUPLICATEOK'), t('library.nutrition.programs.CREATEOK'))
  await go('libraryProgramsView', { programId })
}
