import { watch } from 'vue'
import { connection, Offline } from '@/core/connection'
import { showError } from './showError'

/**
 * Call this if a page could not load its data. If there is no connection, calls `again` when the connection is back,
 * and shows no error, because the page already says that it is offline. Shows all other errors.
 */
export const retryWhenOnline = (error: unknown, again: () => unknown) => {
  if (!(error instanceof Offline)) return showError(error)
  const stop = watch(connection.state, state => {
    if (state !== 'online') return
    stop()
    again()
  })
}
