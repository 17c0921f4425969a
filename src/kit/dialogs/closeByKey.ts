import { watch, type Ref } from 'vue'
import { popupTarget } from './stack'

/**
 * A menu that lies over the page closes by the Escape key, and so by a phone's "back": before the dialog in which it
 * stands, and after those that have opened over it.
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
