import { computed, watch, type Ref } from 'vue'

/**
 * Selects and deselects rows by their ids. If `allIds` returns a list, rows that are missing in this list are
 * deselected.
 */
export const useSelection = (selected: Ref<string[] | undefined>, allIds: () => string[] | undefined) => {
  const ids = computed(() => new Set(selected.value))

  watch(allIds, all => {
    if (!all || !selected.value?.length) return
    const known = new Set(all)
    if (selected.value.some(id => !known.has(id))) selected.value = selected.value.filter(id => known.has(id))
  })

  return {
    isSelected: (id: string) => ids.value.has(id),
    select: (changed: readonly string[], isSelected: boolean) => {
      const others = (selected.value ?? []).filter(id => !changed.includes(id))
      selected.value = isSelected ? [...others, ...changed] : others
    },
  }
}
