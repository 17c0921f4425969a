import type { Client } from '@/both/contract/clients'
import { copy } from '@/both/frozen'
import { planToday } from '@/both/nutrition'
import { now } from '../../time/clock'
import { applyEdit } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { managedClient, visibleClients } from '../../connection/rights'
import { hereOf } from '../../time/plannedDays'
import { visiblePlans } from '../../connection/shownPlan'
import { db } from '../../store/store'
import { givePlan, mealsOf, plansOf, replacePlan, showPlan, takeCopy } from './givenPlans'
import { readablePlan } from './plans'
import { putRight } from './putRight'

export const methods = defineMethods({
  addNutritionPlanToClient(caller, content, clientId, libraryPlanId) {
    const client = managedClient(caller, clientId)
    const template = libraryPlanId && readablePlan(caller, libraryPlanId)._id
    return givePlan(client._id, { ...content, ...putRight(caller, content), _id: template })
  },
  updateNutritionPlanOfClient(caller, content, clientId, planId, start) {
    const held = heldPlan(managedClient(caller, clientId), planId)
    const plan = { ...copy(held), ...copy(planToday({ ...held, meals: [...mealsOf(clientId, planId)] })) }
    if (start) applyEdit(plan, start, content)
    else Object.assign(plan, content)
    const edited = { ...plan, ...putRight(caller, plan) }
    replacePlan(clientId, planId, edited, hereOf(caller, { date: now() }))
  },
  updateNutPlanVisibility(caller, clientId, planId, isVisible) {
    const { _id } = heldPlan(managedClient(caller, clientId), planId)
    showPlan(clientId, _id, isVisible)
  },
  removeNutritionPlanToClient(caller, clientId, planId) {
    const client = managedClient(caller, clientId)
    takeCopy(client, heldPlan(client, planId)._id, hereOf(caller, { date: now() }))
  },
})

const heldPlan = (client: Client, planId: string) =>
  plansOf(client).find(({ _id }) => _id === planId) ?? refuse('notFound', 'El cliente ya no tiene este plan.')

export const publications = definePublications({
  mealsOfClient(caller, clientId) {
    if (!caller.userId) return {}
    const [client] = db.Clients.find(
      { ...visibleClients(caller), _id: clientId },
      { fields: { nutrition: 1, 'subscriptionData.archived': 1 } },
    )
    if (!client) return {}
    const shown = caller.role === 'client' ? visiblePlans(client) : plansOf(client)
    const meals = Object.fromEntries(shown.map(({ _id }) => [_id, mealsOf(clientId, _id)]))
    return { Clients: [{ _id: clientId, nutrition: { meals } } as unknown as Client] }
  },
})
