import type { IncomingMessage } from 'node:http'

/** True if a page of another site sent the request. Such a page must not act here through its visitor's browser. */
export const isFromElsewhere = ({ headers }: IncomingMessage) =>
  headers.origin !== undefined && headers.origin.replace(/^https?:\/\//, '') !== headers.host
