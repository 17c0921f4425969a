import { ref, shallowRef } from 'vue'
import { Canceled } from '../messages/canceled'
import { hideError, showError } from '../messages/showError'

/**
 * Wraps a function that calls the server, for example for a button. While the function runs, `busy` is true, and
 * calling `run` again does nothing. If the function fails, the error is shown to the user, and `run` resolves with
 * false.
 */
export const useAction = <Args extends unknown[]>(
  action: (...args: Args) => unknown,
  failed: (reason: unknown) => void = showError,
) => {
  const busy = ref(false)
  const error = shallowRef<unknown>()

  const run = async (...args: Args) => {
    if (busy.value) return false
    busy.value = true
    if (error.value) hideError(error.value)
    error.value = undefined
    try {
      await action(...args)
      return true
    } catch (reason) {
      if (!(reason instanceof Canceled)) {
        error.value = reason
        failed(reason)
      }
      return false
    } finally {
      busy.value = false
    }
  }

  return { run, busy, error }
}
