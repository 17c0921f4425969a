import { computed } from 'vue'
import type { ClientPlan, NutritionPlan } from '@/both/contract/nutritionPlans'
import { Clients, ItemsToValidate, NutritionPlans } from '@/collections'
import { subscribe, type Subscription } from '@/core/connection'
import { needsApproval } from '@/core/whoAmI'
import { useOpenedDocument } from '@/kit/forms'
import type { PlanPlace } from './openers'

export type Source = (NutritionPlan | ClientPlan) & Pick<NutritionPlan, 'meals' | 'owner' | 'team' | 'public'>

/** Loads the plan that the editor edits. `place` says where the plan is stored. */
export const useSource = (place: () => PlanPlace | undefined) => {
  /** The id of a plan in the library or in the approval queue. For a new plan of a client, the library plan to copy. */
  const planId = () => {
    const openedPlace = place()
    if (openedPlace?.kind === 'newForClient') return openedPlace.templateId
    return openedPlace?.kind === 'ofClient' ? undefined : openedPlace?.planId
  }
  const clientId = () => {
    const openedPlace = place()
    return openedPlace && 'clientId' in openedPlace ? openedPlace.clientId : undefined
  }
  /**
   * Returns whether the approval queue may contain a newer version of the plan. Collaborators then edit this version.
   */
  const mayWaitForApproval = () => {
    const openedPlace = place()
    return (
      openedPlace?.kind === 'approval' ||
      (openedPlace?.kind === 'library' && !!openedPlace.planId && needsApproval.value)
    )
  }
  const isOfClient = () => place()?.kind === 'ofClient'

  const stored = subscribe('nutritionPlanById', () => (planId() ? [planId()!] : undefined))
  const approvalQueue = subscribe('allItemsToValidate', () => (mayWaitForApproval() ? [] : undefined))
  const client = subscribe('clientProfileByID', () => (clientId() ? [clientId()!] : undefined))
  const meals = subscribe('mealsOfClient', () => (isOfClient() ? [clientId()!] : undefined))

  const waitingVersion = computed(() =>
    planId() && mayWaitForApproval() ? ItemsToValidate.findOne(planId()!) : undefined,
  )
  const source = useOpenedDocument(place, (openedPlace): Source | undefined => {
    if (openedPlace.kind === 'ofClient') {
      const { plan = [], meals = {} } = Clients.findOne(openedPlace.clientId)?.nutrition ?? {}
      const clientPlan = plan.find(({ _id }) => _id === openedPlace.planId)
      return clientPlan && meals[clientPlan._id] ? { ...clientPlan, meals: meals[clientPlan._id] } : undefined
    }
    if (waitingVersion.value) return waitingVersion.value as Source
    // After the approval, the plan is loaded from the library, so that the author can continue to edit it. This is not
    // needed for the owner of the team, who has opened the plan only to approve it.
    const mayShow = openedPlace.kind !== 'approval' || needsApproval.value
    const found = planId() && mayShow ? NutritionPlans.findOne(planId()!) : undefined
    return found?.meals && found
  })
  const neededSubscriptions = (): Subscription[] => [
    ...(planId() ? [stored] : []),
    ...(mayWaitForApproval() ? [approvalQueue] : []),
    ...(clientId() ? [client] : []),
    ...(isOfClient() ? [meals] : []),
  ]
  return {
    source,
    ready: computed(() => neededSubscriptions().every(({ ready }) => ready)),
    error: computed(() => neededSubscriptions().find(({ error }) => error)?.error),
    isGone: computed(() => !!(planId() || isOfClient()) && !source.value),
    waits: computed(() => !!waitingVersion.value),
  }
}
