import type { Client } from '@/both/contract/clients'
import { randomId } from '@/both/ids'
import { db } from '../../store/store'
import type { Here } from '../../plannedDays'
import { takeMealsOff } from '../calendar'

/** What a client's copy has of a plan. It is the client's from then on: no change of the library reaches it. */
const CONTENT = ['name', 'description', 'meals', 'valuesPlan', 'valuesTarget'] as const

interface PlanOfLibrary {
  readonly _id: string
  readonly name: string
  readonly [field: string]: unknown
}
/** A first copy has the id of the library's plan; a further one keeps that beside its own. */
interface ClientPlan {
  readonly _id: string
  readonly libraryPlanId?: string
  /** Of one deed, which may begin anew. */
  readonly giftId?: string
}

const plansOf = ({ nutrition }: Client) => (nutrition?.plan ?? []) as readonly ClientPlan[]
const isCopyOf = (planId: string) => (plan: ClientPlan) =>
  plan._id === planId || plan.libraryPlanId === planId

export const hasPlan = (client: Client, planId: string) => plansOf(client).some(isCopyOf(planId))

/** Gives a client a copy of a plan, and tells its id. Belongs into a transaction. */
export function givePlan(clientId: string, plan: PlanOfLibrary, giftId = randomId()) {
  const held = plansOf(db.Clients.findOne(clientId)!)
  const given = held.find(other => other.giftId === giftId)
  if (given) return given._id
  const isFirst = !held.some(({ _id }) => _id === plan._id)
  const ids = isFirst ? { _id: plan._id } : { _id: randomId(), libraryPlanId: plan._id }
  const content = Object.fromEntries(CONTENT.map(field => [field, structuredClone(plan[field])]))
  db.Clients.change(clientId, client => {
    const copy = { ...content, ...ids, name: plan.name, giftId }
    client.nutrition = { ...client.nutrition, plan: [...(client.nutrition?.plan ?? []), copy] }
  })
  return ids._id
}

/** Takes all copies of a plan from a client, with the days to come for which they are planned. */
export function takePlan(client: Client, planId: string, from: Here) {
  const copies = plansOf(client).filter(isCopyOf(planId))
  for (const { _id } of copies) takeMealsOff(client._id, _id, from)
  const ids = copies.map(({ _id }) => _id)
  db.Clients.change(client._id, ({ nutrition }) => {
    if (nutrition) nutrition.plan = nutrition.plan?.filter(({ _id }) => !ids.includes(_id))
  })
}
