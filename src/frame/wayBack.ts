import { ref, shallowRef } from 'vue'

/** The screen's own way back: on phones the arrow in the top bar takes it, and nothing in the page repeats it. */
export const wayBack = shallowRef<() => unknown>()
export const phoneBars = ref(0)
