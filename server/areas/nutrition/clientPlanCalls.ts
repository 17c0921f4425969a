import type { Client } from '@/both/contract/clients'
import type { NutritionPlan } from '@/both/contract/nutritionPlans'
import { copy } from '@/both/frozen'
import { toEditablePlan } from '@/both/nutrition'
import { matchesPart, isSame } from '@/both/sameness'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { applyEdit } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { managedClient, visibleClients } from '../../rights/rights'
import { localDayOf } from '../../time/plannedDays'
import { visiblePlans } from '../../rights/shownPlan'
import { db } from '../../store/store'
import { givePlan, mealsOf, plansOf, replacePlan, setPlanVisibility, takeCopy } from './givenPlans'
import { readablePlan } from './plans'
import { normalizePlan } from './normalizePlan'

export const methods = defineMethods({
  addNutritionPlanToClient(caller, content, clientId, libraryPlanId) {
    const client = managedClient(caller, clientId)
    const plan = { ...content, ...normalizePlan(caller, content) }
    if (!libraryPlanId) return givePlan(client._id, plan)
    const template = readablePlan(caller, libraryPlanId)
    const isAdapted = !matchesPart(asEditorContent(caller, template), plan)
    return givePlan(client._id, { ...plan, _id: template._id }, { isAdapted })
  },
  updateNutritionPlanOfClient(caller, content, clientId, planId, start) {
    const storedPlan = findClientPlan(managedClient(caller, clientId), planId)
    const plan = {
      ...copy(storedPlan),
      ...copy(toEditablePlan({ ...storedPlan, meals: [...mealsOf(clientId, planId)] })),
    }
    if (start && isSame(start, content)) return
    if (start) applyEdit(plan, start, content)
    else Object.assign(plan, content)
    const edited = { ...plan, ...normalizePlan(caller, plan) }
    replacePlan(clientId, planId, edited, localDayOf(caller, { date: now() }))
  },
  updateNutPlanVisibility(caller, clientId, planId, isVisible) {
    const { _id } = findClientPlan(managedClient(caller, clientId), planId)
    setPlanVisibility(clientId, _id, isVisible)
  },
  removeNutritionPlanToClient(caller, clientId, planId) {
    const client = managedClient(caller, clientId)
    takeCopy(client, findClientPlan(client, planId)._id, localDayOf(caller, { date: now() }))
  },
})

/** Returns a library plan as the editor would send it without any changes. */
function asEditorContent(caller: Caller, template: NutritionPlan) {
  const { name, description, ...plan } = toEditablePlan(template)
  return { name: name.trim(), description: description.trim(), ...normalizePlan(caller, plan) }
}

const findClientPlan = (client: Client, planId: string) =>
  plansOf(client).find(({ _id }) => _id === planId) ?? refuse('notFound')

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
