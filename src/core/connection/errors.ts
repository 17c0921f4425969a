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
 * Thrown if there is no connection. The server has not received the call, unless another user has signed in before the
 * answer arrived.
 */
export class Offline extends Error {
  constructor() {
    super('There is no connection to the server')
  }
}
