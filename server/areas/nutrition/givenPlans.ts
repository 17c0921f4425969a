import type { Client } from '@/both/contract/clients'
import type { ClientPlan, Meal, NutritionPlan, PlanContent } from '@/both/contract/nutritionPlans'
import type { Complete } from '@/both/fields'
import { randomId } from '@/both/ids'
import { now } from '../../time/clock'
import type { Here } from '../../time/plannedDays'
import { db } from '../../store/store'
import { renameMeals, takeMealsOff } from '../calendar'

/** A first copy has the id of the library's plan; a further one keeps that beside its own. */
interface Held extends ClientPlan {
  /** Of one deed, which may begin anew. */
  readonly giftId?: string
  /** The group of plans that it came with. */
  readonly groupId?: string
  /** Written or renamed for this client. */
  readonly isAdapted?: boolean
}

export const plansOf = ({ nutrition }: Client): readonly Held[] => nutrition?.plan ?? []
/** The plan of the library that it was made from, if there was one. */
export const originOf = ({ _id, libraryPlanId = _id }: Held) => libraryPlanId
/** What came with a group goes by the group's names: who gives or takes the plan alone does not mean it. */
const isCopyOf = (planId: string) => (plan: Held) => !plan.groupId && originOf(plan) === planId
export const hasPlan = (client: Client, planId: string) => plansOf(client).some(isCopyOf(planId))
/** What was adapted for one client stays when the plan is taken from many. */
const isPlainCopyOf = (planId: string) => (plan: Held) => !plan.isAdapted && isCopyOf(planId)(plan)
export const hasPlainCopy = (client: Client, planId: string) => plansOf(client).some(isPlainCopyOf(planId))

const storedMeals = (clientId: string, planId: string) => db.ClientMeals.findOne({ clientId, planId })
/** Other systems keep them within the plan. */
const mealsWithin = (clientId: string, planId: string) =>
  (db.Clients.findOne(clientId)?.nutrition?.plan as readonly NutritionPlan[] | undefined)?.find(
    ({ _id }) => _id === planId,
  )?.meals
export const mealsOf = (clientId: string, planId: string) =>
  storedMeals(clientId, planId)?.meals ?? mealsWithin(clientId, planId) ?? []

const changePlans = (clientId: string, edit: (plans: readonly Held[]) => Held[]) =>
  db.Clients.change(clientId, client => {
    client.nutrition = { ...client.nutrition, plan: edit(plansOf(client)) as ClientPlan[] }
  })

type Content = Omit<NutritionPlan, '_id'>
type Copied = Pick<Content, Exclude<keyof PlanContent, 'meals'> | 'valuesPlan'>
/** What a client's copy has of a plan. It is the client's from then on: no change of the library reaches it. */
const contentOf = ({ name, description, valuesPlan, valuesTarget }: Content): Complete<Copied> => ({
  ...{ name, description, valuesPlan, valuesTarget },
})

function putMeals(clientId: string, planId: string, meals: readonly Meal[] = []) {
  const stored = storedMeals(clientId, planId)
  if (stored) db.ClientMeals.change(stored._id, draft => (draft.meals = meals))
  else db.ClientMeals.insert({ clientId, planId, meals })
}

/** Gives a client a copy of a plan, which may be in no library, and tells its id. Belongs into a transaction. */
export function givePlan(
  clientId: string,
  plan: Content & { _id?: string },
  { giftId = randomId(), groupId, isAdapted }: Pick<Held, 'giftId' | 'groupId' | 'isAdapted'> = {},
) {
  const held = plansOf(db.Clients.findOne(clientId)!)
  const given = held.find(other => other.giftId === giftId)
  if (given) return given._id
  const isFirst = !!plan._id && !held.some(({ _id }) => _id === plan._id)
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

/** Puts an edited plan into the place of the client's copy. Belongs into a transaction. */
export function replacePlan(clientId: string, planId: string, plan: Content, from: Here) {
  renameMeals(clientId, planId, plan.name, from)
  const edited = { ...contentOf(plan), isAdapted: true, updatedAt: now() }
  changePlans(clientId, plans => plans.map(held => (held._id === planId ? { ...held, ...edited } : held)))
  putMeals(clientId, planId, plan.meals)
}

const takeCopies = (client: Client, isMeant: (plan: Held) => boolean, from: Here) => {
  for (const { _id } of plansOf(client).filter(isMeant)) {
    takeMealsOff(client._id, _id, from)
    const stored = storedMeals(client._id, _id)
    if (stored) db.ClientMeals.remove(stored._id)
  }
  changePlans(client._id, plans => plans.filter(plan => !isMeant(plan)))
}

/** Takes all plain copies of a plan from a client, with the days to come for which they are planned. */
export const takePlan = (client: Client, planId: string, from: Here) =>
  takeCopies(client, isPlainCopyOf(planId), from)
/** The same with a single copy, whatever was made of it. */
export const takeCopy = (client: Client, copyId: string, from: Here) =>
  takeCopies(client, ({ _id }) => _id === copyId, from)

export const showPlan = (clientId: string, planId: string, userVisibility: boolean) =>
  changePlans(clientId, plans =>
    plans.map(plan => (plan._id === planId ? { ...plan, userVisibility } : plan)),
  )
