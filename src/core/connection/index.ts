import { server } from './server'

export { accounts, connect } from './accounts'
export {
  call,
  callAs,
  callQuietly,
  hearCalls,
  hearLater,
  inForeground,
  runningForegroundCalls,
} from './calls'
export { isForFewer, Offline, Refused, stillPicked } from './errors'
export { countAsShown } from './onShow'
export { subscribe, whileAtHand, type Subscription } from './subscribe'
export { upload } from './upload'

export const connection = { state: server.state }
/** Makes sure of the connection at once, instead of at the next sign of life. */
export const reconnect = () => server.reconnect()
