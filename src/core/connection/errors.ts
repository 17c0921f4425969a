/** The server has said no: `code` for the page to choose its words by, `reason` for people to read. */
export class Refused extends Error {
  constructor(
    readonly code: string,
    readonly reason: string,
    /** After so many seconds it can be tried again. */
    readonly wait?: number,
  ) {
    super(reason)
  }
}

/** There is no connection, and nothing has happened. */
export class Offline extends Error {
  constructor() {
    super('There is no connection to the server')
  }
}
