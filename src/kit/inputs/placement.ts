import { onMounted, onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import { visibleArea } from '../visibleArea'

const GAP = 6
const MARGIN = 8
const LEAST_WIDTH = 240

/** What a panel would take if nothing held it back. */
const fullHeight = (panel: HTMLElement) => {
  const { maxHeight } = panel.style
  panel.style.maxHeight = 'none'
  const height = panel.offsetHeight
  panel.style.maxHeight = maxHeight
  return height
}

const beside = (anchor: DOMRect, panel: HTMLElement, height: number, isWide: boolean) => {
  const area = visibleArea()
  const below = area.bottom - anchor.bottom - GAP - MARGIN
  const above = anchor.top - area.top - GAP - MARGIN
  const opensUp = height > below && above > below
  const left = Math.min(anchor.left, innerWidth - panel.offsetWidth - MARGIN)
  return {
    left: `${Math.max(MARGIN, left)}px`,
    ...(isWide && { width: `${Math.max(anchor.width, LEAST_WIDTH)}px` }),
    maxHeight: `${opensUp ? above : below}px`,
    ...(opensUp ? { bottom: `${innerHeight - anchor.top + GAP}px` } : { top: `${anchor.bottom + GAP}px` }),
  }
}

interface Wanted {
  anchor: () => HTMLElement | null | undefined
  isSheet: () => boolean
  /** As wide as the anchor. */
  isWide: () => boolean
}

/** The style that keeps a panel beside its anchor; a sheet has its place by the style sheet. */
export const usePlacement = (
  panel: Readonly<ShallowRef<HTMLElement | null>>,
  { anchor, isSheet, isWide }: Wanted,
) => {
  const style = shallowRef<Record<string, string>>({})
  let height = 0
  const place = () => {
    const at = anchor()
    if (isSheet()) style.value = {}
    else if (at && panel.value)
      style.value = beside(at.getBoundingClientRect(), panel.value, height, isWide())
  }
  const listeners = new AbortController()
  /** What there is to choose from may grow while the panel stands open. A list that is scrolled is not measured. */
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
