import type { ServerAdapter } from './adapter'
import { socketServer } from './socket'
import { sendFile } from './sendFile'

const root = typeof location === 'undefined' ? '' : location.origin

/** The server of this page. */
export const server: ServerAdapter = {
  ...socketServer(`${root.replace(/^http/, 'ws')}/socket`),
  upload: sendFile,
}
