import { removeItem, savedItem } from '@/areas/library'
import { GroupsPlanNutri, NutritionPlans } from '@/collections'
import { call, withSubscription } from '@/core/connection'
import { t } from '@/i18n'
import { showSuccess, toast } from '@/kit/messages'
import { openPlanOfLibrary } from './editor'

/**
 * Copies a library plan, and opens the copy in the editor. If the name of the copy is already taken, the server creates
 * no copy.
 */
export const duplicatePlan = async (planId: string, onCopied?: () => unknown) => {
  const copyId = await call('duplicateNutritionPlan', planId)
  if (!copyId) return toast(t('library.nutrition.nutritionplans.DUPLICATEERROR'), { kind: 'error' })
  savedItem.value = copyId
  await onCopied?.()
  await showSuccess(
    t('library.nutrition.nutritionplans.DUPLICATEOK'),
    t('library.nutrition.nutritionplans.CREATEPLAN'),
  )
  openPlanOfLibrary(copyId)
}

/**
 * Removes a library plan after a confirmation, which names the groups that contain the plan. Returns whether the plan
 * was removed.
 */
export const removePlan = async (planId: string) => {
  const groups = await withSubscription('allGroupsPlanNutri', [], () =>
    GroupsPlanNutri.find({ 'planes.id': planId }),
  )
  const names = groups.map(({ name }) => t('kit.form.NAMED', { name })).join(', ')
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
