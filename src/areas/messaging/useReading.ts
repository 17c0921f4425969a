import { onScopeDispose, ref, watch } from 'vue'

interface Reading {
  /**
   * Returns whether all messages are read. If so, new messages are also marked as read, without a click by the user.
   */
  isRead: () => boolean
  /** The id of the newest unread message, if it is visible on the screen. */
  newestInView: () => string | undefined
  read: () => unknown
}

/**
 * Calls `read` as soon as the newest message is visible, the window has the focus, and the user is active in this
 * conversation. Call the returned `onUserActivity` when the user clicks, scrolls or types in the conversation. Also used
 * for the posts of a group, and for new tasks on a client's calendar.
 */
export const useReading = ({ isRead, newestInView, read }: Reading) => {
  const isActive = ref(false)
  watch(isRead, hasReadAll => hasReadAll && (isActive.value = true), { immediate: true })

  const hasFocus = ref(document.hasFocus())
  const updateFocus = () => (hasFocus.value = document.hasFocus())
  window.addEventListener('focus', updateFocus)
  window.addEventListener('blur', updateFocus)
  onScopeDispose(() => {
    window.removeEventListener('focus', updateFocus)
    window.removeEventListener('blur', updateFocus)
  })

  watch(
    () => (isActive.value && hasFocus.value ? newestInView() : undefined),
    newest => newest && read(),
    { immediate: true },
  )
  return { onUserActivity: () => (isActive.value = hasFocus.value = true) }
}
