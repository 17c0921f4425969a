import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import type { Caller } from '../../connection/caller'
import { now } from '../../clock'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { managedClient, membersOf, professionalSide, teamOf, visibleClients } from '../../connection/rights'
import { fromDay, type Here } from '../../plannedDays'
import { db } from '../../store/store'
import { plannedFor } from './plannedFor'

const IN_FORCE = { removed: { $ne: true } }

export const methods = defineMethods({
  addEventNutritionToClient(caller, { clientId, nutritionPlanId, day, date, ...series }) {
    const client = managedClient(caller, clientId)
    const planned = plannedFor({ type: 'nutritionPlan', day, date }, caller, client)
    const _id = caller.newId()
    return planMeals({
      _id,
      clientId,
      nutritionPlanId,
      by: professionalSide(caller)._id,
      ...planned,
      ...series,
    })
  },
  removeEventNutritionToClient(caller, { _calEventNutrition: { _id } }) {
    remove(editable(caller, { _id })._id)
  },
  removeRepeatEventNutritionToClient(caller, repeatNutrition) {
    const { clientId } = editable(caller, { repeatNutrition })
    const open = { clientId, repeatNutrition, completed: { $ne: true }, ...IN_FORCE }
    for (const { _id } of db.CalEventsNutrition.find(open)) remove(_id)
  },
  updateEventNutriToClient(caller, { day, date }, _id) {
    const { type, clientId } = editable(caller, { _id })
    const planned = plannedFor({ type, day, date }, caller, db.Clients.findOne(clientId)!)
    db.CalEventsNutrition.change(_id, draft => Object.assign(draft, planned, { updatedAt: now() }))
  },
})

export const publications = definePublications({
  calEventsNutrition(caller, clientId) {
    const isOwn = db.Clients.find({ ...visibleClients(caller), _id: clientId }, { fields: { _id: 1 } }).length
    return isOwn ? { CalEventsNutrition: db.CalEventsNutrition.find({ clientId, ...IN_FORCE }) } : {}
  },
})

interface PlannedMeals extends Pick<CalEventNutrition, 'day' | 'date' | 'repeatNutrition' | 'daysRepeat'> {
  _id: string
  clientId: string
  /** Of the client's own copy. */
  nutritionPlanId: string
  by: string
}

/** Puts a plan that the client has on a day. Belongs into a transaction. */
export function planMeals({ by, ...planned }: PlannedMeals) {
  const { clientId, nutritionPlanId } = planned
  const plan =
    db.Clients.findOne(clientId)?.nutrition?.plan?.find(({ _id }) => _id === nutritionPlanId) ??
    refuse('notFound', 'Este cliente ya no tiene el plan.')
  return db.CalEventsNutrition.insert({
    ...{ ...planned, type: 'nutritionPlan', title: plan.name, professionalId: by },
    ...{ completed: false, userVisibility: plan.userVisibility ?? true, removed: false },
    ...{ createdAt: now(), updatedAt: now() },
  })
}

/** What has been done stays, as do the days before. Belongs into a transaction. */
export function takeMealsOff(clientId: string, nutritionPlanId: string, from: Here) {
  const open = { clientId, nutritionPlanId, completed: { $ne: true }, ...IN_FORCE, ...fromDay(from) }
  for (const { _id } of db.CalEventsNutrition.find(open)) remove(_id)
}

const remove = (eventId: string) =>
  db.CalEventsNutrition.change(eventId, draft => Object.assign(draft, { removed: true, updatedAt: now() }))

/** What the caller's own team has planned, for a client of the caller's. */
function editable(caller: Caller, wanted: { _id: string } | { repeatNutrition: string }) {
  const event =
    db.CalEventsNutrition.findOne({ ...wanted, ...IN_FORCE }) ??
    refuse('notFound', 'Este plan ya no está en el calendario.')
  managedClient(caller, event.clientId)
  return membersOf(teamOf(caller)).includes(event.professionalId)
    ? event
    : refuse('notAllowed', 'No puedes cambiar lo que ha planificado otro equipo.')
}
