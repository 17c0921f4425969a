import { onScopeDispose, ref, watch } from 'vue'

interface Reading {
  /** Whoever comes from another screen with something unread has read it only after doing something here: `act`. */
  isRead: () => boolean
  /** Of the newest unread message, while it is before the eyes. */
  newestInView: () => string | undefined
  read: () => unknown
}

/** Tells that messages are read as soon as somebody has them before the eyes. */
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
