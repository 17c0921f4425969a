import { watch } from 'vue'
import { connection, Offline } from '@/core/connection'
import { showRefusal } from './refusal'

/**
 * For what a page reads by itself. Nothing was to be sent, and the page says already that there is no line: with the
 * next one it is asked for again.
 */
export const readLater = (error: unknown, again: () => unknown) => {
  if (!(error instanceof Offline)) return showRefusal(error)
  const stop = watch(connection.state, state => {
    if (state !== 'online') return
    stop()
    again()
  })
}
