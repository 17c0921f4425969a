import { onScopeDispose, ref, watch } from 'vue'

interface Reading {
  /** Whether all messages are read. If not, `read` is only called after `act` was called. */
  isRead: () => boolean
  /** The id of the newest unread message, if it is visible on the screen. */
  newestInView: () => string | undefined
  read: () => unknown
}

/**
 * Calls `read` once the newest message is visible, the window has the focus, and the user is active in this
 * conversation. Call the returned `act` when the user clicks, scrolls or types there.
 */
export const useReading = ({ isRead, newestInView, read }: Reading) => {
  const isHere = ref(false)
  watch(isRead, hasReadAll => hasReadAll && (isHere.value = true), { immediate: true })

  const isLooking = ref(document.hasFocus())
  const look = () => (isLooking.value = document.hasFocus())
  window.addEventListener('focus', look)
  window.addEventListener('blur', look)
  onScopeDispose(() => {
    window.removeEventListener('focus', look)
    window.removeEventListener('blur', look)
  })

  watch(
    () => (isHere.value && isLooking.value ? newestInView() : undefined),
    newest => newest && read(),
    { immediate: true },
  )
  return { act: () => (isHere.value = isLooking.value = true) }
}
