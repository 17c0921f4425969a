import { computed, shallowRef } from 'vue'

/** Widths in pixels from which the wider layouts apply. */
export const APP_MEDIAQUERY = { desktopLG: 1200, desktop: 992, tablet: 768, mobile: 480 } as const

const viewportWidth = shallowRef(globalThis.innerWidth ?? Infinity)
globalThis.addEventListener?.('resize', () => (viewportWidth.value = globalThis.innerWidth))

/** Follows the window: what depends on it is redrawn when a phone is turned. */
export const isMobile = computed(() => viewportWidth.value < APP_MEDIAQUERY.tablet)
export const isMobileFunction = () => globalThis.innerWidth < APP_MEDIAQUERY.tablet
