import { watch, type Ref } from 'vue'
import { popupTarget } from './stack'

/**
 * Lets the Escape key, and so the "back" button of a phone, close a menu. A dialog that was opened over the menu closes
 * first, and the dialog that contains the menu closes after it.
 */
export const closeByKey = (isOpen: Ref<boolean>) =>
  watch(
    isOpen,
    (opened, _before, onCleanup) => {
      if (!opened) return
      const place = popupTarget()
      const close = (event: KeyboardEvent) => {
        if (event.key !== 'Escape' || event.defaultPrevented || popupTarget() !== place) return
        event.preventDefault()
        isOpen.value = false
      }
      const page = document.documentElement
      page.addEventListener('keydown', close)
      onCleanup(() => page.removeEventListener('keydown', close))
    },
    { immediate: true },
  )
