import { waitingAt } from '@/core/outbox/waiting'

/** The name under which the result of an event, and its photo, wait in the outbox. */
export const placeOfResult = (eventId: string) => `result ${eventId}`
const waitingResult = (eventId: string) =>
  waitingAt(placeOfResult(eventId)).find(({ call }) => call.name !== 'setResultPhoto')
/** Returns whether a result was sent that the server does not have yet. */
export const isResultWaiting = (eventId: string) => !!waitingResult(eventId)
/** Returns the duration of the workout in the waiting result. */
export const waitingTime = (eventId: string) => {
  const call = waitingResult(eventId)?.call
  return call?.name === 'setWorkoutResults' ? call.args[2].time : undefined
}
