import { computed, onScopeDispose, shallowReactive, watchEffect } from 'vue'

/** What a screen needs of the frame around it. */
interface FrameClaim {
  /** A class of the page's body, such as `layout-h-nm`. */
  pageClass?: string
  hidesFooter?: boolean
  hidesSupport?: boolean
  /** The screen has a heading of its own: the bars only say where one is. */
  hasHeading?: boolean
}

const claims = shallowReactive(new Set<FrameClaim>())

/** Holds until the screen ends, and never undoes what the next screen has claimed. */
export const claimFrame = (claim: FrameClaim) => {
  claims.add(claim)
  onScopeDispose(() => claims.delete(claim))
}

export const footerIsHidden = computed(() => [...claims].some(claim => claim.hidesFooter))
export const screenHasHeading = computed(() => [...claims].some(claim => claim.hasHeading))
export const supportIsHidden = computed(() => [...claims].some(claim => claim.hidesSupport))

/** Keeps the body's classes in step with the claims, for as long as the application runs. */
export const applyPageClasses = () => {
  watchEffect(onCleanup => {
    const classes = [...claims].flatMap(({ pageClass }) => pageClass ?? [])
    document.body.classList.add(...classes)
    onCleanup(() => document.body.classList.remove(...classes))
  })
}
