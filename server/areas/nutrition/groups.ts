import type { Client } from '@/both/contract/clients'
import type { GroupEntry, NutritionGroup } from '@/both/contract/nutritionGroups'
import { groupIdOf } from '@/both/nutrition'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { managedClient, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { inLibrary, inLists, libraryKind, listOf } from '../library'
import { givePlan, hasPlan, originOf, plansOf } from './givenPlans'

const groups = libraryKind('GroupsPlanNutri', {})

export const methods = defineMethods({
  addGroupNutriPlan: (caller, planes, name, description) =>
    groups.add(caller, { name, description, planes })._id,
  updateGroupNutrition(caller, { id, ...content }, start) {
    groups.update(caller, content, id, start)
  },
  duplicateGroupNutritionPlan: (caller, _id) =>
    groups.copy(caller, _id, `${groups.get(caller, _id).name} - COPIA`),
  removeGroupPlan: groups.remove,
  addGroupNutritionToClient(caller, groupId, clientId) {
    const [client, { planes }] = [managedClient(caller, clientId), groups.get(caller, groupId)]
    const given = givePlans(client._id, planes, teamOf(caller), groupId)
    return given.length ? given : refuse('notFound')
  },
})

const NAME = { fields: { name: 1 } } as const
const planNames = ({ planes }: NutritionGroup) =>
  planes.map(({ id, name }) => `${name} ${db.NutritionPlans.findOne(id, NAME)?.name}`).join('\n')

export const publications = definePublications({
  allGroupsPlanNutri: listOf('GroupsPlanNutri', {
    find: caller => db.GroupsPlanNutri.find(inLists(caller)),
    text: planNames,
    columns: { planes: planNames },
  }),
})

/**
 * Gives a client the plans of a group, in the order of the group and with the names that the group defines. Skips plans
 * that were removed from the library.
 */
const givePlans = (clientId: string, planes: readonly GroupEntry[], team: string, groupId?: string) =>
  planes.flatMap(({ id, name }) => {
    const plan = db.NutritionPlans.findOne({ _id: id, ...inLibrary(team, true) })
    return plan ? givePlan(clientId, { ...plan, name: name.trim() || plan.name }, { groupId }) : []
  })

/**
 * Returns the plans of a group that the client does not have, because they were taken from the client, or were added to
 * the group later.
 */
function missingPlans(client: Client, { _id, planes }: NutritionGroup) {
  const copies = [...plansOf(client)]
  return planes.filter(({ id, name }) => {
    // Copies that older versions of the application have made do not store their group, so they are found by name.
    const at = copies.findIndex(
      plan => originOf(plan) === id && (plan.groupId ? plan.groupId === _id : plan.name === name.trim()),
    )
    if (at >= 0) copies.splice(at, 1)
    return at < 0
  })
}

/**
 * Gives a client the plans and groups of plans with these ids (`references`), except those that the client already has.
 * For example, nothing is given twice if a tag is removed and added again. Call it inside a transaction.
 */
export function giveNutrition(clientId: string, references: readonly string[]) {
  const team = db.Clients.findOne(clientId)!.subscriptionData.professionalId
  for (const reference of references) {
    const client = db.Clients.findOne(clientId)!
    const group = db.GroupsPlanNutri.findOne({ _id: groupIdOf(reference, team), ...inLibrary(team) })
    if (group) givePlans(clientId, missingPlans(client, group), team, group._id)
    else if (!hasPlan(client, reference)) givePlans(clientId, [{ id: reference, name: '' }], team)
  }
}
