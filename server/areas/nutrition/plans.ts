import { nutritionPlanShape, type NutritionPlan } from '@/both/contract/nutritionPlans'
import { amountOf, toEditablePlan } from '@/both/nutrition'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { forTeam, professionalSide, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { endOfCopyName, inLibrary, inLists, libraryKind, listOf } from '../library'
import { normalizePlan } from './normalizePlan'

const normalizeInPlace = (plan: NutritionPlan, caller: Caller) =>
  void Object.assign(plan, normalizePlan(caller, plan))
const plans = libraryKind('NutritionPlans', {
  waitsAs: 'nutritionPlans',
  toCurrentFormat: toEditablePlan,
  check: normalizeInPlace,
  normalize: normalizeInPlace,
})
/**
 * Returns a plan of the team or of the platform, or throws. Also finds plans that were removed from the library,
 * because programs still use them.
 */
export const readablePlan = (caller: Caller, _id: string) =>
  db.NutritionPlans.findOne({ _id, $or: [{ team: teamOf(caller) }, { public: true }] }) ?? refuse('notFound')

export const methods = defineMethods({
  addNutritionPlan: plans.add,
  updateNutritionPlan: plans.update,
  updateNutritionPlanToValidate: plans.updateWaiting,
  validateNutritionPlan: plans.approve,
  removeNutritionPlan: plans.remove,
  duplicateNutritionPlan(caller, _id) {
    const name = plans.get(caller, _id).name + endOfCopyName(caller)
    const own = { team: teamOf(caller), owner: professionalSide(caller)._id }
    const same = { ...own, name, removed: { $ne: true } }
    return !db.NutritionPlans.findOne(same) && plans.copy(caller, _id, name)
  },
})

const IN_LISTS = selectFields(Object.keys(nutritionPlanShape.shape).filter(field => field !== 'meals'))
const NAMES = selectFields(['name', 'removed', 'createdAt', 'valuesPlan.currentEnergy'])

export const publications = definePublications({
  allNutritionPlans: listOf('NutritionPlans', {
    find: caller => db.NutritionPlans.find(inLists(caller, true), IN_LISTS),
    all: caller => db.NutritionPlans.find(inLists(caller, true), NAMES),
    columns: { energy: ({ valuesPlan }) => Math.round(amountOf(valuesPlan?.currentEnergy)) },
  }),
  nutritionPlanById: (caller, _id) =>
    forTeam(caller, team => ({ NutritionPlans: db.NutritionPlans.find({ _id, ...inLibrary(team, true) }) })),
})
