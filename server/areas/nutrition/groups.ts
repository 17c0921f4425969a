import type { GroupEntry, NutritionGroup } from '@/both/contract/nutritionGroups'
import { groupIdOf } from '@/both/nutrition'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { managedClient, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { inLibrary, inLists, libraryKind, listOf } from '../library'
import {
  givePlan,
  isCopyOf,
  isNewestVersion,
  originOf,
  plansOf,
  setPlanVisibility,
  type PlanCopy,
} from './givenPlans'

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
 * Finds the client's copy of each plan in a group. A plan has no copy if it was taken from the client, or was added to
 * the group later.
 */
function findCopies(plans: readonly PlanCopy[], { _id, planes }: NutritionGroup) {
  const copies = [...plans]
  return planes.map(entry => {
    // Copies that older versions of the application have made do not store their group, so they are found by name.
    const at = copies.findIndex(
      plan =>
        originOf(plan) === entry.id &&
        (plan.groupId ? plan.groupId === _id : plan.name === entry.name.trim()),
    )
    return { entry, copy: at < 0 ? undefined : copies.splice(at, 1)[0] }
  })
}

/**
 * Gives a client the plans and groups of plans with these ids (`references`), except those that the client already has.
 * For example, nothing is given twice if a tag is removed and added again. If the client has just bought a subscription
 * or an add-on with these plans (`bought`), hidden copies are shown again. If the client has several versions of a plan,
 * only the newest one is shown again. With an add-on, the client also gets the plans that have changed in the library
 * since. Call it inside a transaction.
 */
export function giveNutrition(
  clientId: string,
  references: readonly string[],
  bought?: 'subscription' | 'addon',
) {
  const team = db.Clients.findOne(clientId)!.subscriptionData.professionalId
  for (const reference of references) {
    const copies = plansOf(db.Clients.findOne(clientId)!)
    const newest = copies.filter(isNewestVersion)
    const plans = bought === 'addon' ? newest : [...newest, ...copies.filter(copy => !newest.includes(copy))]
    const group = db.GroupsPlanNutri.findOne({ _id: groupIdOf(reference, team), ...inLibrary(team) })
    const found = group
      ? findCopies(plans, group)
      : [{ entry: { id: reference, name: '' }, copy: plans.find(isCopyOf(reference)) }]
    for (const { copy } of found) if (copy && bought) setPlanVisibility(clientId, copy._id, true)
    const missing = found.flatMap(({ entry, copy }) => (copy ? [] : entry))
    givePlans(clientId, missing, team, group?._id)
  }
}
