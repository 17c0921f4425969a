import { savedItem, updateOrCreate } from '@/areas/library'
import type { Saved } from '@/both/contract/library'
import type { PlanContent } from '@/both/contract/nutritionPlans'
import { call } from '@/core/connection'
import { t } from '@/i18n'
import type { PlanPlace } from './openers'

/** The id of the saved plan, and the message to show. */
export interface Success {
  planId: string
  text: string
}

const finishLibrarySave = ({ _id: planId, waits }: Saved, text: string): Success => {
  if (!waits) savedItem.value = planId
  return { planId, text: waits ? t('modals.newnutrition.HANDEDIN') : text }
}

const saveInLibrary = (
  planId: string | undefined,
  plan: PlanContent,
  start: PlanContent,
  save: typeof call,
) => {
  const create = async () =>
    finishLibrarySave(await save('addNutritionPlan', plan), t('modals.newnutrition.CREATED'))
  const update = async (id: string) =>
    finishLibrarySave(await save('updateNutritionPlan', plan, id, start), t('modals.newnutrition.SAVED'))
  return planId ? updateOrCreate(() => update(planId), create) : create()
}

const saveForClient = (
  { clientId, planId }: Extract<PlanPlace, { kind: 'ofClient' }>,
  plan: PlanContent,
  start: PlanContent,
  save: typeof call,
) => {
  const update = async () => {
    await save('updateNutritionPlanOfClient', plan, clientId, planId, start)
    return { planId, text: t('modals.newnutrition.SAVEDFORCLIENT') }
  }
  return updateOrCreate(update, () => createClientPlan(clientId, plan, save), t('library.gone.OFCLIENT'))
}

const createClientPlan = async (
  clientId: string,
  plan: PlanContent,
  save: typeof call,
  templateId?: string,
) => ({
  planId: await save('addNutritionPlanToClient', plan, clientId, templateId),
  text: t('modals.newnutrition.GIVEN'),
})

/**
 * Saves the plan in the place from which the editor was opened, for example the library. `start` is the plan before the
 * changes. `save` calls the server. If the same draft is sent twice, the server detects this, and runs the call only
 * once.
 */
export const savePlan = async (
  place: PlanPlace,
  plan: PlanContent,
  start: PlanContent,
  save: typeof call,
): Promise<Success> => {
  switch (place.kind) {
    case 'library':
      return saveInLibrary(place.planId, plan, start, save)
    case 'approval':
      await save('updateNutritionPlanToValidate', plan, place.planId, start)
      return { planId: place.planId, text: t('modals.newnutrition.HANDEDIN') }
    case 'newForClient':
      return createClientPlan(place.clientId, plan, save, place.templateId)
    case 'ofClient':
      return saveForClient(place, plan, start, save)
  }
}

export const approvePlan = async (planId: string, version: Date | null): Promise<Success> => {
  await call('validateNutritionPlan', planId, version)
  return { planId, text: t('library.nutrition.valcontent.VALIDATEOK') }
}
