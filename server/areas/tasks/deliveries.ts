/**
 * Some events on a client's calendar happen automatically at their time, such as messages and archivings. Areas
 * register them with `onEventDue`.
 */
import type { CalEvent, CalEventType } from '@/both/contract/calEvents'
import { now } from '../../time/clock'
import { cancel, onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'

const KIND = 'deliverCalEvent'

interface Happening {
  /** When it runs. Default: at the time of the event. */
  at?: (event: CalEvent) => Date
  /** May return a later time, at which it runs again. */
  run: (event: CalEvent) => Date | undefined | void
  /** Undoes what has already happened and does not fit the changed event. */
  takeBack?: (event: CalEvent) => void
}
const happenings = new Map<CalEventType, Happening>()

/** Registers what happens automatically when the time of an event has come. */
export const onEventDue = (type: CalEventType, happening: Happening) => void happenings.set(type, happening)

/** Plans or cancels what happens automatically. Call it whenever an event is added, changed or removed. */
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

/** Clients who are archived at that time get nothing. */
onDue<string>(KIND, eventId => {
  const event = db.CalEvents.findOne({ _id: eventId, completed: false, removed: { $ne: true } })
  const client = event && db.Clients.findOne(event.clientId)
  if (!client || client.subscriptionData.archived) return
  const later = happenings.get(event.type)?.run(event)
  if (later) schedule({ kind: KIND, key: eventId, at: later, payload: eventId })
})
