import { onScopeDispose, ref, watch } from 'vue'
import type { Partner } from './conversations'
import { readMessages } from './sending'

/**
 * Tells both sides what is read, as soon as somebody has it before the eyes. Who has come from another screen has read
 * it only after doing something here: `act`.
 */
export const useReading = (partner: () => Partner, newestInView: () => string | undefined) => {
  const isHere = ref(false)
  watch(
    () => partner().conversation && !partner().isUnread,
    hasReadAll => hasReadAll && (isHere.value = true),
    { immediate: true },
  )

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
    newest => newest && readMessages(partner().id, partner().conversation?._id),
  )
  return { act: () => (isHere.value = isLooking.value = true) }
}
