/**
 * Some events on a client's calendar do something automatically at their time: they send a message or archive the
 * client, for example. Areas register these actions with `onEventDue`.
 */
import type { CalEvent, CalEventType } from '@/both/contract/calEvents'
import { now } from '../../time/clock'
import { cancel, onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'

const KIND = 'deliverCalEvent'

interface EventAction {
  /** Returns when `run` is called. Default: at the time of the event. */
  at?: (event: CalEvent) => Date
  /** Runs the action of the event. If `run` returns a time, it is called again at that time. */
  run: (event: CalEvent) => Date | undefined | void
  /** Called when the event was changed or removed. Reverses what `run` has done if the event no longer needs it. */
  undo?: (event: CalEvent) => void
}
const actions = new Map<CalEventType, EventAction>()

/** Registers what events of a type do automatically when their time has come. */
export const onEventDue = (type: CalEventType, action: EventAction) => void actions.set(type, action)

/** Plans or cancels the automatic action of an event. Call it whenever an event is added, changed or removed. */
export function planDelivery(event: CalEvent) {
  const action = actions.get(event.type)
  if (!action) return
  const { _id, date, completed, removed } = event
  action.undo?.(event)
  if (completed || removed) cancel(KIND, _id)
  else schedule({ kind: KIND, key: _id, at: action.at?.(event) ?? date, payload: _id })
}

export const markDone = (eventId: string) =>
  db.CalEvents.change(eventId, draft => Object.assign(draft, { completed: true, updatedAt: now() }))

/** Runs the action of an event when it is due, unless the client is archived. */
onDue<string>(KIND, eventId => {
  const event = db.CalEvents.findOne({ _id: eventId, completed: false, removed: { $ne: true } })
  const client = event && db.Clients.findOne(event.clientId)
  if (!client || client.subscriptionData.archived) return
  const later = actions.get(event.type)?.run(event)
  if (later) schedule({ kind: KIND, key: eventId, at: later, payload: eventId })
})
