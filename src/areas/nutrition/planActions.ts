import { removeItem, savedItem } from '@/areas/library'
import { GroupsPlanNutri, NutritionPlans } from '@/collections'
import { call, whileAtHand } from '@/core/connection'
import { t } from '@/i18n'
import { showSuccess, toast } from '@/kit/messages'
import { openPlanOfLibrary } from './editor'

/** Opens the copy in the editor; where its name is taken already, nothing is copied. */
export const duplicatePlan = async (planId: string, copied?: () => unknown) => {
  const copyId = await call('duplicateNutritionPlan', planId)
  if (!copyId) return toast(t('library.nutrition.nutritionplans.DUPLICATEERROR'), { kind: 'error' })
  savedItem.value = copyId
  await copied?.()
  await showSuccess(
    t('library.nutrition.nutritionplans.DUPLICATEOK'),
    t('library.nutrition.nutritionplans.CREATEPLAN'),
  )
  openPlanOfLibrary(copyId)
}

/** Asks first, and says which groups would go on without the plan. Tells whether it has left the library. */
export const removePlan = async (planId: string) => {
  const groups = await whileAtHand('allGroupsPlanNutri', [], () =>
    GroupsPlanNutri.find({ 'planes.id': planId }),
  )
  const names = groups.map(({ name }) => `«${name}»`).join(', ')
  const texts = [
    t('library.nutrition.nutritionplans.NOTRETURN'),
    names && t('library.nutrition.nutritionplans.INGROUPS', { names }),
  ]
  return removeItem({
    id: planId,
    isGiven: true,
    about: NutritionPlans.findOne(planId)?.name,
    text: texts.filter(Boolean).join('\n\n'),
    removed: t('library.nutrition.nutritionplans.DELETEOK'),
    action: version => call('removeNutritionPlan', planId, version),
  })
}
