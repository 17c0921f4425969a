import { computed, shallowRef } from 'vue'

/**
 * The widths in px from which the wider layouts apply, at the usual text size. With larger text, a layout needs more
 * width, so that a desktop with large text can get the layout of a phone.
 */
export const APP_MEDIAQUERY = { desktopLG: 1200, desktop: 992, tablet: 768, mobile: 480 } as const

/** Returns whether the window is at least so many px wide, at the usual text size. */
export const isAtLeast = (width: number) =>
  globalThis.matchMedia?.(`(min-width: ${width / 16}rem)`).matches ?? true

const isNarrow = shallowRef(!isAtLeast(APP_MEDIAQUERY.tablet))
globalThis.addEventListener?.('resize', () => (isNarrow.value = !isAtLeast(APP_MEDIAQUERY.tablet)))

/** True if the window is narrower than a tablet. Reactive, because the user may turn the phone. */
export const isMobile = computed(() => isNarrow.value)

/** Returns the user's text size relative to the usual one, for sizes that are calculated in px. */
export const textScale = () => parseFloat(getComputedStyle(document.documentElement).fontSize) / 16 || 1
