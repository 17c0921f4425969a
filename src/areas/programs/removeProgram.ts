import { removeItem } from '@/areas/library'
import { Programs } from '@/collections'
import { call, withSubscription } from '@/core/connection'
import { t } from '@/i18n'

/**
 * Removes a program after a confirmation. If other programs name this program as their next program, the question lists
 * these programs. Returns whether the program was removed.
 */
export const removeProgram = async (programId: string) => {
  const before = await withSubscription('allPrograms', [], () =>
    Programs.find({ 'nextProgram.nextProgramId': programId, _id: { $ne: programId } }),
  )
  const names = before.map(({ name }) => t('kit.form.NAMED', { name })).join(', ')
  const texts = [
    t('library.nutrition.programs.NOTRETURN'),
    names && t('library.nutrition.programs.FOLLOWS', { names }),
  ]
  return removeItem({
    id: programId,
    isGiven: true,
    about: Programs.findOne(programId)?.name,
    text: texts.filter(Boolean).join('\n\n'),
    removed: t('library.nutrition.programs.DELETEOK'),
    action: version => call('removeProgram', programId, version),
  })
}
