import { watch, type Ref } from 'vue'
import { popupTarget } from './stack'

/**
 * Lets the Escape key close a menu. The "back" button of a phone does the same (see `followRoutes.ts`). If a dialog was
 * opened over the menu, the key closes the dialog first. If the menu is in a dialog, the key closes the menu first.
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
