import { onMounted, onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import { visibleArea } from '../visibleArea'

const GAP = 6
const MARGIN = 8
const LEAST_WIDTH = 240

const beside = (anchor: DOMRect, panel: HTMLElement, isWide: boolean) => {
  const area = visibleArea()
  const below = area.bottom - anchor.bottom - GAP - MARGIN
  const above = anchor.top - area.top - GAP - MARGIN
  const opensUp = panel.scrollHeight > below && above > below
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
  const place = () => {
    const at = anchor()
    if (isSheet()) style.value = {}
    else if (at && panel.value) style.value = beside(at.getBoundingClientRect(), panel.value, isWide())
  }
  const listeners = new AbortController()
  onMounted(() => {
    place()
    const options = { signal: listeners.signal, capture: true, passive: true }
    for (const event of ['scroll', 'resize']) {
      addEventListener(event, place, options)
      window.visualViewport?.addEventListener(event, place, options)
    }
  })
  onScopeDispose(() => listeners.abort())
  return style
}
