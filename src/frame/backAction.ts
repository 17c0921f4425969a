import { ref, shallowRef } from 'vue'

/**
 * The back action of the current screen. On phones, the arrow in the top bar runs it, and the screen hides its button.
 */
export const backAction = shallowRef<() => unknown>()
/** The number of phone top bars on the page. If it is 0, screens also show their own back button on phones. */
export const phoneBarCount = ref(0)
