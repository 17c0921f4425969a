/**
 * The nutrition plans of clients. Every client gets a copy of a plan, which later changes of the library do not affect.
 * The copies are stored in the client's document, and their meals in `ClientMeals`.
 */
import type { Client } from '@/both/contract/clients'
import type { ClientPlan, Meal, NutritionPlan, PlanContent } from '@/both/contract/nutritionPlans'
import type { Complete } from '@/both/fields'
import { randomId } from '@/both/ids'
import { now } from '../../time/clock'
import type { LocalDay } from '../../time/plannedDays'
import { db } from '../../store/store'
import { renameMeals, removeMeals } from '../calendar'

/**
 * A client's copy of a plan. The first copy of a library plan has the id of that plan. Further copies have an id of
 * their own, and the id of the library plan in `libraryPlanId`.
 */
export interface PlanCopy extends ClientPlan {
  /**
   * Identifies the call that has given the plan to the client. If the call's work is repeated after a restart, the
   * client does not get the plan again.
   */
  readonly giftId?: string
  /** The id of the group of plans that the copy belongs to. */
  readonly groupId?: string
  /** Whether the plan was written, changed or renamed for this client. */
  readonly isAdapted?: boolean
}

export const plansOf = ({ nutrition }: Client): readonly PlanCopy[] => nutrition?.plan ?? []
/**
 * Returns the id of the library plan from which the copy was made. A client's first copy has the same id as this plan.
 */
export const originOf = ({ _id, libraryPlanId = _id }: PlanCopy) => libraryPlanId
/**
 * Whether a client's plan is a copy of this library plan. Ignores copies that belong to a group of plans, because
 * giving or taking a single plan must not affect them.
 */
export const isCopyOf = (planId: string) => (plan: PlanCopy) => !plan.groupId && originOf(plan) === planId
/** Whether the library has no newer version of the plan than this copy. */
export function isNewestVersion(copy: PlanCopy) {
  const libraryPlan = db.NutritionPlans.findOne({ _id: originOf(copy), removed: { $ne: true } })
  return !(Number(copy.updatedAt) < Number(libraryPlan?.updatedAt))
}
/**
 * Whether a client's plan is a copy of this library plan that was not adapted for the client. Adapted copies stay when
 * the plan is taken from many clients.
 */
const isPlainCopyOf = (planId: string) => (plan: PlanCopy) => !plan.isAdapted && isCopyOf(planId)(plan)
export const hasPlainCopy = (client: Client, planId: string) => plansOf(client).some(isPlainCopyOf(planId))

const storedMeals = (clientId: string, planId: string) => db.ClientMeals.findOne({ clientId, planId })
/** Returns the meals that are stored in the plan itself, as in data from other systems. */
const mealsWithin = (clientId: string, planId: string) =>
  (db.Clients.findOne(clientId)?.nutrition?.plan as readonly NutritionPlan[] | undefined)?.find(
    ({ _id }) => _id === planId,
  )?.meals
export const mealsOf = (clientId: string, planId: string) =>
  storedMeals(clientId, planId)?.meals ?? mealsWithin(clientId, planId) ?? []

const changePlans = (clientId: string, edit: (plans: readonly PlanCopy[]) => PlanCopy[]) =>
  db.Clients.change(clientId, client => {
    client.nutrition = { ...client.nutrition, plan: edit(plansOf(client)) as ClientPlan[] }
  })

type Content = Omit<NutritionPlan, '_id'>
type Copied = Pick<Content, Exclude<keyof PlanContent, 'meals'> | 'valuesPlan'>
/** Returns the fields that a client's copy takes from a plan. */
const contentOf = ({ name, description, valuesPlan, valuesTarget }: Content): Complete<Copied> => ({
  name,
  description,
  valuesPlan,
  valuesTarget,
})

function putMeals(clientId: string, planId: string, meals: readonly Meal[] = []) {
  const stored = storedMeals(clientId, planId)
  if (stored) db.ClientMeals.change(stored._id, draft => (draft.meals = meals))
  else db.ClientMeals.insert({ clientId, planId, meals })
}

/**
 * Gives a client a copy of a plan, and returns the id of the copy. Also accepts plans that are not in a library. Call
 * it inside a transaction.
 */
export function givePlan(
  clientId: string,
  plan: Content & { _id?: string },
  { giftId = randomId(), groupId, isAdapted }: Pick<PlanCopy, 'giftId' | 'groupId' | 'isAdapted'> = {},
) {
  const existing = plansOf(db.Clients.findOne(clientId)!)
  const earlierCopy = existing.find(other => other.giftId === giftId)
  if (earlierCopy) return earlierCopy._id
  const isFirst = !!plan._id && !existing.some(({ _id }) => _id === plan._id)
  const _id = isFirst ? plan._id! : randomId()
  const copy = { ...contentOf(plan), giftId, createdAt: now(), updatedAt: now() }
  const origin = {
    ...(!isFirst && plan._id && { libraryPlanId: plan._id }),
    ...(groupId && { groupId }),
    ...(isAdapted && { isAdapted }),
  }
  changePlans(clientId, plans => [...plans, { _id, ...copy, ...origin }])
  putMeals(clientId, _id, plan.meals)
  return _id
}

/**
 * Replaces a client's copy of a plan by the edited version `plan`. From the day `from` on, the calendar shows the new
 * name. Call it inside a transaction.
 */
export function replacePlan(clientId: string, planId: string, plan: Content, from: LocalDay) {
  renameMeals(clientId, planId, plan.name, from)
  const edited = { ...contentOf(plan), isAdapted: true, updatedAt: now() }
  changePlans(clientId, plans => plans.map(copy => (copy._id === planId ? { ...copy, ...edited } : copy)))
  putMeals(clientId, planId, plan.meals)
}

const takeCopies = (client: Client, isTaken: (plan: PlanCopy) => boolean, from: LocalDay) => {
  for (const { _id } of plansOf(client).filter(isTaken)) {
    removeMeals(client._id, _id, from)
    const stored = storedMeals(client._id, _id)
    if (stored) db.ClientMeals.remove(stored._id)
  }
  changePlans(client._id, plans => plans.filter(plan => !isTaken(plan)))
}

/**
 * Takes all unchanged copies of a plan from a client, and removes them from the calendar, beginning with the day
 * `from`.
 */
export const takePlan = (client: Client, planId: string, from: LocalDay) =>
  takeCopies(client, isPlainCopyOf(planId), from)
/**
 * Takes a single copy from a client, even if it was adapted, and removes it from the calendar, beginning with the day
 * `from`.
 */
export const takeCopy = (client: Client, copyId: string, from: LocalDay) =>
  takeCopies(client, ({ _id }) => _id === copyId, from)

export const setPlanVisibility = (clientId: string, planId: string, userVisibility: boolean) =>
  changePlans(clientId, plans =>
    plans.map(plan => (plan._id === planId ? { ...plan, userVisibility } : plan)),
  )
