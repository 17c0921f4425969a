import type { Client } from '@/both/contract/clients'
import { copy } from '@/both/frozen'
import { applyEdit } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { managedClient, visibleClients } from '../../connection/rights'
import { db } from '../../store/store'
import { givePlan, mealsOf, plansOf, replacePlan } from './givenPlans'
import { offeredPlan } from './plans'
import { putRight } from './putRight'

export const methods = defineMethods({
  addNutritionPlanToClient(caller, { _id, name }, clientId) {
    const [plan, client] = [offeredPlan(caller, _id), managedClient(caller, clientId)]
    return givePlan(client._id, { ...plan, name: name?.trim() || plan.name })
  },
  writeNutritionPlanForClient(caller, content, clientId, libraryPlanId) {
    const client = managedClient(caller, clientId)
    const template = libraryPlanId && offeredPlan(caller, libraryPlanId)._id
    return givePlan(client._id, { ...content, ...putRight(caller, content), _id: template })
  },
  updateNutritionPlanOfClient(caller, content, clientId, planId, start) {
    const client = managedClient(caller, clientId)
    const held = plansOf(client).find(({ _id }) => _id === planId)
    if (!held) return refuse('notFound', 'El cliente ya no tiene este plan.')
    const plan = { ...copy(held), meals: copy(mealsOf(clientId, planId)) }
    if (start) applyEdit(plan, start, content)
    else Object.assign(plan, content)
    replacePlan(clientId, planId, { ...plan, ...putRight(caller, plan) })
  },
})

export const publications = definePublications({
  mealsOfClient(caller, clientId) {
    if (!caller.userId) return {}
    const [client] = db.Clients.find(
      { ...visibleClients(caller), _id: clientId },
      { fields: { nutrition: 1 } },
    )
    if (!client) return {}
    const shown = plansOf(client).filter(plan => caller.role !== 'client' || plan.userVisibility !== false)
    const meals = Object.fromEntries(shown.map(({ _id }) => [_id, mealsOf(clientId, _id)]))
    return { Clients: [{ _id: clientId, nutrition: { meals } } as unknown as Client] }
  },
})
