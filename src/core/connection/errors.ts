/** The server has said no: `code` for the page to choose its words by, `reason` for people to read. */
export class Refused extends Error {
  constructor(
    readonly code: string,
    readonly reason: string,
  ) {
    super(reason)
  }
}

/** The connection was lost before the answer came: the call may have happened or not. */
export class NoAnswer extends Error {
  constructor() {
    super('The connection was lost before the answer came')
  }
}

/** There is no connection: nothing was sent. */
export class Offline extends Error {
  constructor() {
    super('There is no connection to the server')
  }
}
