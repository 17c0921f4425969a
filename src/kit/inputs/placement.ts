import { onMounted, onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import { visibleArea } from '../visibleArea'

const GAP = 6
const MARGIN = 8
const LEAST_WIDTH = 240

/** Returns the height that the panel would have without its `maxHeight`. */
const fullHeight = (panel: HTMLElement) => {
  const { maxHeight } = panel.style
  panel.style.maxHeight = 'none'
  const height = panel.offsetHeight
  panel.style.maxHeight = maxHeight
  return height
}

/**
 * Returns how far down the panel may reach, in px from the top of the window. Suggestions must not cover the buttons of
 * a dialog, because the user needs these buttons to save.
 */
const lowestEdgeFor = (anchor: HTMLElement, suggests: boolean) => {
  const bar = suggests && anchor.closest('.modal')?.querySelector('.bottom-bar, .bottom-bar-drawer')
  return Math.min(visibleArea().bottom, bar ? bar.getBoundingClientRect().top : Infinity)
}

const styleBeside = (
  anchor: DOMRect,
  panel: HTMLElement,
  height: number,
  isWide: boolean,
  lowest: number,
) => {
  const area = visibleArea()
  const below = lowest - anchor.bottom - GAP - MARGIN
  const above = anchor.top - area.top - GAP - MARGIN
  const opensUp = height > below && above > below
  const left = Math.min(anchor.left, document.documentElement.clientWidth - panel.offsetWidth - MARGIN)
  return {
    left: `${Math.max(MARGIN, left)}px`,
    ...(isWide && { width: `${Math.max(anchor.width, LEAST_WIDTH)}px` }),
    maxHeight: `${opensUp ? above : below}px`,
    ...(opensUp ? { bottom: `${innerHeight - anchor.top + GAP}px` } : { top: `${anchor.bottom + GAP}px` }),
  }
}

interface PlacementOptions {
  anchor: () => HTMLElement | null | undefined
  isSheet: () => boolean
  /** Makes the panel as wide as the anchor. */
  isWide: () => boolean
  suggests: boolean
}

/**
 * Returns the style that keeps a panel below its anchor, or above the anchor if there is more room. On phones, where
 * the panel is a sheet at the bottom, the style is empty.
 */
export const usePlacement = (
  panel: Readonly<ShallowRef<HTMLElement | null>>,
  { anchor, isSheet, isWide, suggests }: PlacementOptions,
) => {
  const style = shallowRef<Record<string, string>>({})
  let height = 0
  const place = () => {
    const at = anchor()
    if (isSheet()) style.value = {}
    else if (at && panel.value)
      style.value = styleBeside(
        at.getBoundingClientRect(),
        panel.value,
        height,
        isWide(),
        lowestEdgeFor(at, suggests),
      )
  }
  const listeners = new AbortController()
  /** Called when the panel opens, and when its size changes. Scrolling only calls `place`, which is faster. */
  const measure = () => {
    if (!isSheet()) height = fullHeight(panel.value!)
    place()
  }
  const growth = new ResizeObserver(measure)
  onMounted(() => {
    measure()
    growth.observe(panel.value!)
    const options = { signal: listeners.signal, capture: true, passive: true }
    for (const event of ['scroll', 'resize']) {
      addEventListener(event, place, options)
      window.visualViewport?.addEventListener(event, place, options)
    }
  })
  onScopeDispose(() => {
    listeners.abort()
    growth.disconnect()
  })
  return style
}
