import { Refused, type Refusal } from '@/both/messages'

export { Refused }
export const refusedWith = ({ code, reason, ...more }: Refusal) => new Refused(code, reason, more)

/** Whether the server has refused a call because some of the selected people or items can no longer be selected. */
export const hasUnavailableItems = (error: unknown) => error instanceof Refused && !!error.more.gone

/** Returns the selected items without those that the server has refused, for the next attempt. */
export const withoutUnavailableItems = <Each>(selected: readonly Each[], error: unknown) => {
  const gone = error instanceof Refused ? error.more.gone : undefined
  return selected.filter((_, place) => gone?.of !== selected.length || !gone.places.includes(place))
}

/**
 * Thrown if there is no connection. A call with this error was never sent, with one exception: when another user signs
 * in, all unanswered calls of the previous user get this error.
 */
export class Offline extends Error {
  constructor() {
    super('There is no connection to the server')
  }
}
