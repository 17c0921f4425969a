import { Refused, type Refusal } from '@/both/messages'

export { Refused }
export const refusedWith = ({ code, reason, ...more }: Refusal) => new Refused(code, reason, more)

export const isForFewer = (error: unknown) => error instanceof Refused && !!error.more.gone

/** Of those who were picked and refused, whoever is still there: the next try is for them. */
export const stillPicked = <Each>(picked: readonly Each[], error: unknown) => {
  const gone = error instanceof Refused ? error.more.gone : undefined
  return picked.filter((_, place) => gone?.of !== picked.length || !gone.places.includes(place))
}

/** There is no connection, and nothing has happened. */
export class Offline extends Error {
  constructor() {
    super('There is no connection to the server')
  }
}
