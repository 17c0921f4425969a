/** The days on which clients follow a nutrition plan (`CalEventsNutrition`). */
import type { Client } from '@/both/contract/clients'
import type { Caller } from '../../rights/caller'
import { now } from '../../time/clock'
import { applyChanges } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { managedClient, membersOf, professionalSide, teamOf, visibleClients } from '../../rights/rights'
import { dayWithMoment, fromDay, withoutOldDay, type LocalDay } from '../../time/plannedDays'
import { db } from '../../store/store'
import { zoneOf } from '../../time/timeZones'
import { dayAndDateFor } from './dayAndDate'

const NOT_REMOVED = { removed: { $ne: true } }

export const methods = defineMethods({
  addEventNutritionToClient(caller, { clientId, ...plan }) {
    const client = managedClient(caller, clientId)
    planMeals({ ...plan, client, by: professionalSide(caller)._id, giftId: caller.newId() })
  },
  removeEventNutritionToClient(caller, { _calEventNutrition: { _id } }) {
    remove(editableDay(caller, { _id })._id)
  },
  removeRepeatEventNutritionToClient(caller, repeatNutrition) {
    const { clientId } = editableDay(caller, { repeatNutrition })
    const open = { clientId, repeatNutrition, completed: { $ne: true }, ...NOT_REMOVED }
    for (const { _id } of db.CalEventsNutrition.find(open)) remove(_id)
  },
  updateEventNutriToClient(caller, sent, _id, start) {
    const event = editableDay(caller, { _id })
    const { type, clientId } = event
    const { day, date } = withoutOldDay(event, sent)
    applyChanges(event, start, day ? { day } : { date })
    const planned = dayAndDateFor({ type, day, date }, caller, db.Clients.findOne(clientId)!)
    db.CalEventsNutrition.change(_id, draft => Object.assign(draft, planned, { updatedAt: now() }))
  },
})

export const publications = definePublications({
  calEventsNutrition(caller, clientId) {
    const isOwn = db.Clients.find({ ...visibleClients(caller), _id: clientId }, { fields: { _id: 1 } }).length
    return isOwn ? { CalEventsNutrition: db.CalEventsNutrition.find({ clientId, ...NOT_REMOVED }) } : {}
  },
})

interface PlannedMeals {
  client: Client
  /** The id of the client's own copy of the plan. */
  nutritionPlanId: string
  by: string
  days: readonly string[]
  /** If given, the days form a series, and this is the rule by which they repeat. */
  daysRepeat?: string
  /**
   * The first part of the ids of the planned days. When failed work is repeated, it uses the same `giftId`, and so skips
   * the days that already have the plan.
   */
  giftId: string
}

/** Puts a nutrition plan of the client on these days. Call it inside a transaction. */
export function planMeals({ client, nutritionPlanId, by, days, daysRepeat, giftId }: PlannedMeals) {
  const { _id: clientId, userId } = client
  const plan =
    db.Clients.findOne(clientId)?.nutrition?.plan?.find(({ _id }) => _id === nutritionPlanId) ??
    refuse('notFound')
  const planner = db.Professionals.findOne(by)?.userId
  const series = daysRepeat && { daysRepeat, repeatNutrition: `${giftId}${clientId}` }
  for (const day of new Set(days)) {
    const _id = `${giftId}${clientId}${day}`
    if (db.CalEventsNutrition.findOne(_id)) continue
    db.CalEventsNutrition.insert({
      _id,
      clientId,
      nutritionPlanId,
      type: 'nutritionPlan',
      title: plan.name,
      professionalId: by,
      ...dayWithMoment(day, [zoneOf(userId), zoneOf(planner)]),
      ...series,
      completed: false,
      removed: false,
      createdAt: now(),
      updatedAt: now(),
    })
  }
}

/** Returns the days since `from` for which a nutrition plan is planned, except completed days. */
const openDays = (clientId: string, nutritionPlanId: string, from: LocalDay) =>
  db.CalEventsNutrition.find({
    clientId,
    nutritionPlanId,
    completed: { $ne: true },
    ...NOT_REMOVED,
    ...fromDay(from),
  })

/** Removes a nutrition plan from all days since `from`, except completed days. Call it inside a transaction. */
export function removeMeals(clientId: string, nutritionPlanId: string, from: LocalDay) {
  for (const { _id } of openDays(clientId, nutritionPlanId, from)) remove(_id)
}

/**
 * Updates the name of a nutrition plan on all days since `from`, except completed days. Call it inside a transaction.
 */
export function renameMeals(clientId: string, nutritionPlanId: string, title: string, from: LocalDay) {
  for (const event of openDays(clientId, nutritionPlanId, from))
    if (event.title !== title) db.CalEventsNutrition.change(event._id, draft => (draft.title = title))
}

const remove = (eventId: string) =>
  db.CalEventsNutrition.change(eventId, draft => Object.assign(draft, { removed: true, updatedAt: now() }))

/** Returns a planned day. Throws unless the caller's team has planned it, and the caller looks after the client. */
function editableDay(caller: Caller, wanted: { _id: string } | { repeatNutrition: string }) {
  const event = db.CalEventsNutrition.findOne({ ...wanted, ...NOT_REMOVED }) ?? refuse('notFound')
  managedClient(caller, event.clientId)
  return membersOf(teamOf(caller)).includes(event.professionalId) ? event : refuse('notAllowed')
}
