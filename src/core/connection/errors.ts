import type { Refusal } from '@/both/messages'
import type { Permission } from '@/both/permissions'
import type { News } from '@/both/seen'

/** The server has said no: `code` for the page to choose its words by, `reason` for people to read. */
export class Refused extends Error {
  constructor(
    readonly code: string,
    readonly reason: string,
    /** After so many seconds it can be tried again. */
    readonly wait?: number,
    readonly lacks?: Permission,
    readonly news?: News,
    readonly tooLong?: Refusal['tooLong'],
    readonly gone?: Refusal['gone'],
  ) {
    super(reason)
  }
}

export const refusedWith = ({ code, reason, wait, lacks, news, tooLong, gone }: Refusal) =>
  new Refused(code, reason, wait, lacks, news, tooLong, gone)

export const isForFewer = (error: unknown) => error instanceof Refused && !!error.gone

/** Of those who were picked and refused, whoever is still there: the next try is for them. */
export const stillPicked = <Each>(picked: readonly Each[], error: unknown) => {
  const gone = error instanceof Refused ? error.gone : undefined
  return picked.filter((_, place) => gone?.of !== picked.length || !gone.places.includes(place))
}

/** There is no connection, and nothing has happened. */
export class Offline extends Error {
  constructor() {
    super('There is no connection to the server')
  }
}
