import { watchEffect, type Ref } from 'vue'

/** A menu that lies over the page closes by the Escape key, and so by a phone's "back". */
export const closeByKey = (isOpen: Ref<boolean>) =>
  watchEffect(onCleanup => {
    if (!isOpen.value) return
    const close = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented) return
      event.preventDefault()
      isOpen.value = false
    }
    addEventListener('keydown', close)
    onCleanup(() => removeEventListener('keydown', close))
  })
