import { waitingAt } from '@/core/outbox/waiting'

/** Where the result of an event waits, and its photo behind it. */
export const placeOfResult = (eventId: string) => `result ${eventId}`
const waitingResult = (eventId: string) =>
  waitingAt(placeOfResult(eventId)).find(({ call }) => call.name !== 'setResultPhoto')
/** It is finished, but the server does not have it yet. */
export const isResultWaiting = (eventId: string) => !!waitingResult(eventId)
/** How long the workout took whose result waits. */
export const waitingTime = (eventId: string) => {
  const call = waitingResult(eventId)?.call
  return call?.name === 'setWorkoutResults' ? call.args[2].time : undefined
}
