import { ref, shallowRef } from 'vue'

/**
 * Goes back from the current screen. On phones, the arrow in the top bar calls this function, and the screen hides its
 * own back button.
 */
export const backAction = shallowRef<() => unknown>()
/** The number of phone top bars on the page. If it is 0, screens also show their own back button on phones. */
export const phoneBarCount = ref(0)
