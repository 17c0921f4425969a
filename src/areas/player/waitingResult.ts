import { waitingAt } from '@/core/outbox/waiting'

/** Where the result of an event waits, and its photo behind it. */
export const placeOfResult = (eventId: string) => `result ${eventId}`
/** It is finished, but the server does not have it yet. */
export const isResultWaiting = (eventId: string) =>
  waitingAt(placeOfResult(eventId)).some(({ call }) => call.name !== 'setResultPhoto')
