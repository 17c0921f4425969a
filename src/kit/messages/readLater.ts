import { watch } from 'vue'
import { connection, Offline } from '@/core/connection'
import { showRefusal } from './refusal'

/**
 * Handles the error of something that a page loads by itself. Without a connection, no error is shown, because the page
 * already says that it is offline. `again` is called when the connection is back. Other errors are shown.
 */
export const retryWhenOnline = (error: unknown, again: () => unknown) => {
  if (!(error instanceof Offline)) return showRefusal(error)
  const stop = watch(connection.state, state => {
    if (state !== 'online') return
    stop()
    again()
  })
}
