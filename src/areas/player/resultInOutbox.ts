import { waitingAt } from '@/core/outbox/waiting'

/** Returns the name under which the outbox keeps the result of an event and its photo. */
export const placeOfResult = (eventId: string) => `result ${eventId}`
const waitingResult = (eventId: string) =>
  waitingAt(placeOfResult(eventId)).find(({ call }) => call.name !== 'setResultPhoto')
/** Returns whether a result of this event waits for a connection. */
export const isResultWaiting = (eventId: string) => !!waitingResult(eventId)
/** Returns how long the client has trained, if a result of this workout waits for a connection. */
export const trainedTimeInOutbox = (eventId: string) => {
  const call = waitingResult(eventId)?.call
  return call?.name === 'setWorkoutResults' ? call.args[2].time : undefined
}
