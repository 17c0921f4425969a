import { removeItem } from '@/areas/library'
import { ProgramsNutrition } from '@/collections'
import { call } from '@/core/connection'
import { t } from '@/i18n'

/** Removes a nutrition program after a confirmation. Returns whether the program was removed. */
export const removeProgram = (programId: string) =>
  removeItem({
    id: programId,
    about: ProgramsNutrition.findOne(programId)?.name,
    text: t('library.nutrition.nutriprograms.NOTRETURN'),
    removed: t('library.nutrition.programs.DELETEOK'),
    action: () => call('removeProgramNutri', programId),
  })
