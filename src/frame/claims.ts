/**
 * Lets screens change the bars around them. Example: `claimFrame({ hidesFooter: true })` hides the tab bar for as long
 * as the calling screen is open.
 */
import { computed, onScopeDispose, shallowReactive, watchEffect } from 'vue'

interface FrameClaim {
  /** A CSS class for the body, such as `layout-h-nm`. */
  pageClass?: string
  hidesFooter?: boolean
  hidesSupport?: boolean
  /** Whether the screen has an `h1` of its own. The bars then show the name of the area as plain text. */
  hasHeading?: boolean
}

const claims = shallowReactive(new Set<FrameClaim>())

/** Changes the bars around the screen until the calling component is unmounted. */
export const claimFrame = (claim: FrameClaim) => {
  claims.add(claim)
  onScopeDispose(() => claims.delete(claim))
}

export const footerIsHidden = computed(() => [...claims].some(claim => claim.hidesFooter))
export const screenHasHeading = computed(() => [...claims].some(claim => claim.hasHeading))
export const supportIsHidden = computed(() => [...claims].some(claim => claim.hidesSupport))

/** Keeps the CSS classes of the body up to date for as long as the application runs. */
export const applyPageClasses = () => {
  watchEffect(onCleanup => {
    const classes = [...claims].flatMap(({ pageClass }) => pageClass ?? [])
    document.body.classList.add(...classes)
    onCleanup(() => document.body.classList.remove(...classes))
  })
}
