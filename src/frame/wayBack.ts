import { ref, shallowRef } from 'vue'

/**
 * The back action of the current screen. On phones, the arrow in the top bar runs it, and the screen hides its own
 * button. `phoneBars` counts the top bars that are mounted.
 */
export const wayBack = shallowRef<() => unknown>()
export const phoneBars = ref(0)
