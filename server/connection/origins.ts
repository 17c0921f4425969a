import type { IncomingMessage } from 'node:http'

/** Another site's page must not act here with its visitor's browser. */
export const isFromElsewhere = ({ headers }: IncomingMessage) =>
  headers.origin !== undefined && headers.origin.replace(/^https?:\/\//, '') !== headers.host
