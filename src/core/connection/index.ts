/**
 * The connection to the server, over one WebSocket. Screens run methods with `call`, receive documents with
 * `subscribe`, send files with `upload`, and sign in with `accounts`.
 *
 * When the connection is lost, `reconnectingSocket.ts` opens it again, `socket.ts` starts all subscriptions again, and
 * `pendingCalls.ts` repeats the calls that have no answer yet. Screens only have to handle calls that reject with
 * `Offline`.
 */
import { server } from './server'

export { accounts, connect } from './accounts'
export {
  call,
  callWithId,
  callQuietly,
  collectCallIds,
  keepCollectingCallIds,
  inForeground,
  runningForegroundCalls,
} from './calls'
export { hasUnavailableItems, Offline, Refused, withoutUnavailableItems } from './errors'
export { countAsShown } from './seenDocuments'
export { subscribe, withSubscription, type Subscription } from './subscribe'
export { upload } from './upload'

export const connection = { state: server.state }
/** Connects immediately if there is no connection. Otherwise checks whether the connection still works. */
export const reconnect = () => server.reconnect()
