import type { Caller } from '../../connection/caller'
import { now } from '../../clock'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { managedClient, membersOf, teamOf, visibleClients } from '../../connection/rights'
import { db } from '../../store/store'
import { plannedFor } from './plannedFor'

const IN_FORCE = { removed: { $ne: true } }

export const methods = defineMethods({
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
