import type { CalEvent, CalEventType } from '@/both/contract/calEvents'
import { now } from '../../time/clock'
import { cancel, onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'

const KIND = 'deliverCalEvent'

interface Happening {
  /** When, if not at the time of the event. */
  at?: (event: CalEvent) => Date
  /** Gives a later time where it has to wait. */
  run: (event: CalEvent) => Date | undefined | void
  /** Takes back what has happened already and no longer fits the event. */
  takeBack?: (event: CalEvent) => void
}
const happenings = new Map<CalEventType, Happening>()

/** For what happens by itself when its time on a calendar has come. */
export const onItsTime = (type: CalEventType, happening: Happening) => void happenings.set(type, happening)

/** To be called whenever something is planned, changed or removed: it may have to happen at its time. */
export function planDelivery(event: CalEvent) {
  const happening = happenings.get(event.type)
  if (!happening) return
  const { _id, date, completed, removed } = event
  happening.takeBack?.(event)
  if (completed || removed) cancel(KIND, _id)
  else schedule({ kind: KIND, key: _id, at: happening.at?.(event) ?? date, payload: _id })
}

export const markDone = (eventId: string) =>
  db.CalEvents.change(eventId, draft => Object.assign(draft, { completed: true, updatedAt: now() }))

/** Whoever is archived by then gets nothing any more. */
onDue<string>(KIND, eventId => {
  const event = db.CalEvents.findOne({ _id: eventId, completed: false, removed: { $ne: true } })
  const client = event && db.Clients.findOne(event.clientId)
  if (!client || client.subscriptionData.archived) return
  const later = happenings.get(event.type)?.run(event)
  if (later) schedule({ kind: KIND, key: eventId, at: later, payload: eventId })
})
