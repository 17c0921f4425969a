import { isAllDay } from '@/both/agendaKinds'
import type { CalEvent } from '@/both/contract/calEvents'
import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import type { Client } from '@/both/contract/clients'
import { areDaysStored, noteDaysStored } from '../time/storedDays'
import { hasHour } from '../time/plannedDays'
import { inSlices } from '../work/inSlices'
import { db, transaction } from '../store/store'
import { dayIn, zoneOf } from '../time/timeZones'

/**
 * Returns the time zone in which the time of an event was chosen: the time zone of its program, or of the user who
 * added the event.
 */
function zoneOfEvent({ programs = [], userId }: Client, event: CalEvent | CalEventNutrition) {
  const { idClientProgram, type, professionalId } = event as CalEvent
  const program = programs.find(held => held.idClientProgram === idClientProgram)
  const trainer = db.Professionals.findOne(professionalId)?.userId
  return (
    program?.timeZone ?? (type === 'registerActivity' ? zoneOf(userId, trainer) : zoneOf(trainer, userId))
  )
}

function addDaysOfClient(clientId: string) {
  const client = db.Clients.findOne(clientId)
  if (!client) return
  for (const table of [db.CalEvents, db.CalEventsNutrition] as (typeof db.CalEvents)[]) {
    for (const event of table.find({ clientId, day: null })) {
      if (hasHour(event.type)) continue
      table.change(event._id, draft => (draft.day = dayIn(zoneOfEvent(client, event), event.date)))
    }
  }
  if (!client.programs?.some(({ startDay }) => !startDay)) return
  db.Clients.change(clientId, ({ userId, programs = [] }) => {
    for (const held of programs) {
      // The first versions of the application stored programs without a time zone and a name.
      held.timeZone ??= zoneOf(userId)
      held.name ??= db.Programs.findOne(held.idProgram)?.name ?? ''
      held.startDay ??= dayIn(held.timeZone, held.startDate)
      held.endDay ??= dayIn(held.timeZone, held.endDate)
    }
  })
}

function addDaysOfAgenda(owner: string) {
  const zone = zoneOf(db.Professionals.findOne(owner)?.userId)
  for (const table of [db.CalEventsProf, db.Reminders] as (typeof db.Reminders)[]) {
    for (const item of table.find({ owner, day: null }).filter(isAllDay)) {
      table.change(item._id, draft => (draft.day = dayIn(zone, item.date)))
    }
  }
  for (const { _id, date } of db.CalEventsCommunity.find({ owner, day: null, date: { $ne: null } }))
    db.CalEventsCommunity.change(_id, draft => (draft.day = dayIn(zone, date)))
}

/**
 * Adds the `day` to planned items that were stored with only a time. This runs in the background. Until it is done, the
 * server calculates missing days from the time. Returns a function that stops the work. The next start of the server
 * then continues it.
 */
export function addMissingDays() {
  let isEnded = areDaysStored()
  const unlessEnded = (work: (id: string) => void) => (id: string) => isEnded || work(id)
  const run = async () => {
    const idsOf = (table: typeof db.Clients | typeof db.Professionals) =>
      (table as typeof db.Clients).find({}, { fields: { _id: 1 } }).map(({ _id }) => _id)
    await inSlices(idsOf(db.Clients), unlessEnded(addDaysOfClient))
    await inSlices(idsOf(db.Professionals), unlessEnded(addDaysOfAgenda))
    if (!isEnded) transaction(noteDaysStored)
  }
  if (!isEnded)
    run().catch(error =>
      console.error('Adding missing days to planned events failed. The next start continues:', error),
    )
  return () => void (isEnded = true)
}
