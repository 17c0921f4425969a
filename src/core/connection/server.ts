import type { ServerAdapter } from './adapter'
import { setFileCookie } from './fileCookie'
import { sendFile } from './sendFile'
import { socketServer } from './socket'

const root = typeof location === 'undefined' ? '' : location.origin

export const server: ServerAdapter = {
  ...socketServer(`${root.replace(/^http/, 'ws')}/socket`),
  upload: sendFile,
  setFileCookie,
}
