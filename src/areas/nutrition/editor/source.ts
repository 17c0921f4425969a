import { computed } from 'vue'
import type { ClientPlan, NutritionPlan } from '@/both/contract/nutritionPlans'
import { Clients, ItemsToValidate, NutritionPlans } from '@/collections'
import { subscribe, type Subscription } from '@/core/connection'
import { needsApproval } from '@/core/whoAmI'
import { useOpenedDocument } from '@/kit/forms'
import type { PlanPlace } from './openers'

export type Source = (NutritionPlan | ClientPlan) & Pick<NutritionPlan, 'meals' | 'owner' | 'team' | 'public'>

/** Loads the stored plan for the editor, from the place for which the editor was opened. */
export const useSource = (place: () => PlanPlace | undefined) => {
  /** The id of a plan in the library or in the approval queue. For a new client plan, the id of its template. */
  const planId = () => {
    const wanted = place()
    if (wanted?.kind === 'newForClient') return wanted.templateId
    return wanted?.kind === 'ofClient' ? undefined : wanted?.planId
  }
  const clientId = () => {
    const wanted = place()
    return wanted && 'clientId' in wanted ? wanted.clientId : undefined
  }
  /** Returns whether a newer version may be in the approval queue. Collaborators continue with that version. */
  const mayWait = () => {
    const wanted = place()
    return (
      wanted?.kind === 'approval' || (wanted?.kind === 'library' && !!wanted.planId && needsApproval.value)
    )
  }
  const isOfClient = () => place()?.kind === 'ofClient'

  const stored = subscribe('nutritionPlanById', () => (planId() ? [planId()!] : undefined))
  const waiting = subscribe('allItemsToValidate', () => (mayWait() ? [] : undefined))
  const client = subscribe('clientProfileByID', () => (clientId() ? [clientId()!] : undefined))
  const meals = subscribe('mealsOfClient', () => (isOfClient() ? [clientId()!] : undefined))

  const waits = computed(() => (planId() && mayWait() ? ItemsToValidate.findOne(planId()!) : undefined))
  const source = useOpenedDocument(place, (wanted): Source | undefined => {
    if (wanted.kind === 'ofClient') {
      const { plan = [], meals = {} } = Clients.findOne(wanted.clientId)?.nutrition ?? {}
      const held = plan.find(({ _id }) => _id === wanted.planId)
      return held && meals[held._id] ? { ...held, meals: meals[held._id] } : undefined
    }
    if (waits.value) return waits.value as Source
    // An approved plan has moved from the approval queue to the library. Its author can continue to edit it there. For
    // the owner, who opened the plan to approve it, the editor shows that the plan is no longer in the queue.
    const mayShow = wanted.kind !== 'approval' || needsApproval.value
    const found = planId() && mayShow ? NutritionPlans.findOne(planId()!) : undefined
    return found?.meals && found
  })
  const needed = (): Subscription[] => [
    ...(planId() ? [stored] : []),
    ...(mayWait() ? [waiting] : []),
    ...(clientId() ? [client] : []),
    ...(isOfClient() ? [meals] : []),
  ]
  return {
    source,
    ready: computed(() => needed().every(({ ready }) => ready)),
    error: computed(() => needed().find(({ error }) => error)?.error),
    isGone: computed(() => !!(planId() || isOfClient()) && !source.value),
    waits: computed(() => !!waits.value),
  }
}
