import { computed, onScopeDispose, ref, watch, type ShallowRef } from 'vue'
import { isMobile, textScale } from '../widths'

/** In rem. Below it rows are cards, which suit a thumb, however little a table would need. */
const NARROWEST_TABLE = 40

const inRem = (pixels: number) => pixels / 16 / textScale()

/**
 * Whether a table has room for every column, with the actions at its end. Only a table that was drawn tells what it
 * needs: one that is too wide gives way to cards before anybody sees it, and comes back when there is more room.
 */
export const useTableFit = (
  /** As wide as the grid, and of no height, so that the rows never change its size. */
  ruler: Readonly<ShallowRef<HTMLElement | null>>,
  shown: { columns: () => string; rows: () => unknown },
) => {
  const room = ref(isMobile.value ? 0 : Infinity)
  const needed = ref(NARROWEST_TABLE)
  const fits = computed(() => room.value >= needed.value)

  const observer = new ResizeObserver(([entry]) => {
    if (entry!.contentRect.width) room.value = inRem(entry!.contentRect.width)
  })
  watch(ruler, element => element && observer.observe(element))
  onScopeDispose(() => observer.disconnect())

  watch(shown.columns, () => (needed.value = NARROWEST_TABLE))
  const measure = () => {
    const table = ruler.value?.parentElement?.querySelector('table')
    const excess = table ? table.offsetWidth - table.parentElement!.clientWidth : 0
    if (excess > 0) needed.value = room.value + inRem(excess)
  }
  watch([fits, room, shown.rows, shown.columns], measure, { flush: 'post' })
  return fits
}
