import { removeItem, savedItem } from '@/areas/library'
import { NutritionPlans } from '@/collections'
import { call } from '@/core/connection'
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

/** Tells whether the plan has left the library. */
export const removePlan = (planId: string) =>
  removeItem({
    id: planId,
    isGiven: true,
    about: NutritionPlans.findOne(planId)?.name,
    text: t('library.nutrition.nutritionplans.NOTRETURN'),
    removed: t('library.nutrition.nutritionplans.DELETEOK'),
    action: version => call('removeNutritionPlan', planId, version),
  })
