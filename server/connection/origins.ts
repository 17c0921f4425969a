import type { IncomingMessage } from 'node:http'

/**
 * True if a page of another site sent the request. Other sites must not use this server through the browsers of their
 * visitors.
 */
export const isFromOtherSite = ({ headers }: IncomingMessage) =>
  headers.origin !== undefined && headers.origin.replace(/^https?:\/\//, '') !== headers.host
