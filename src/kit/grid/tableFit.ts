import { computed, onScopeDispose, ref, watch, type ShallowRef } from 'vue'
import { isMobile, textScale } from '../widths'

/** In rem. Narrower lists always show cards, which are easier to use by touch. */
const MIN_TABLE_WIDTH = 40

const inRem = (pixels: number) => pixels / 16 / textScale()

/**
 * Returns whether a table has room for all columns and actions. The table is drawn first, to measure its width. If the
 * table is too wide, cards replace it before the browser paints.
 */
export const useTableFit = (
  /** An element as wide as the grid and without height, so that the rows do not change its size. */
  ruler: Readonly<ShallowRef<HTMLElement | null>>,
  shown: { columns: () => string; rows: () => unknown },
) => {
  const room = ref(isMobile.value ? 0 : Infinity)
  const needed = ref(MIN_TABLE_WIDTH)
  const fits = computed(() => room.value >= needed.value)

  const observer = new ResizeObserver(([entry]) => {
    if (entry!.contentRect.width) room.value = inRem(entry!.contentRect.width)
  })
  watch(ruler, element => element && observer.observe(element))
  onScopeDispose(() => observer.disconnect())

  watch(shown.columns, () => (needed.value = MIN_TABLE_WIDTH))
  const measure = () => {
    const table = ruler.value?.parentElement?.querySelector('table')
    const excess = table ? table.offsetWidth - table.parentElement!.clientWidth : 0
    if (excess > 0) needed.value = room.value + inRem(excess)
  }
  watch([fits, room, shown.rows, shown.columns], measure, { flush: 'post' })
  return fits
}
