import { computed, shallowRef } from 'vue'

/**
 * Widths from which the wider layouts apply, in pixels at the usual text size. Like the styles, they grow with the
 * reader's: large text at a desk gets the layout of a phone.
 */
export const APP_MEDIAQUERY = { desktopLG: 1200, desktop: 992, tablet: 768, mobile: 480 } as const

export const isAtLeast = (width: number) =>
  globalThis.matchMedia?.(`(min-width: ${width / 16}rem)`).matches ?? true

const isNarrow = shallowRef(!isAtLeast(APP_MEDIAQUERY.tablet))
globalThis.addEventListener?.('resize', () => (isNarrow.value = !isAtLeast(APP_MEDIAQUERY.tablet)))

/** Follows the window: what depends on it is redrawn when a phone is turned. */
export const isMobile = computed(() => isNarrow.value)

/** How many times the usual text the reader's is, for what is measured in pixels. */
export const textScale = () => parseFloat(getComputedStyle(document.documentElement).fontSize) / 16 || 1
