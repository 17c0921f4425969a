import { computed, reactive, ref, watch } from 'vue'

/** The search text and filters of a library list. `showMore` adds another page. */
export const useItemSearch = (page: number) => {
  const search = ref('')
  const tags = ref<string[]>([])
  const andOr = ref<'or' | 'and'>('or')
  const limit = ref(page)
  watch([search, tags, andOr], () => (limit.value = page))
  const typed = computed(() => search.value.trim().slice(0, 200))
  return reactive({
    search,
    tags,
    andOr,
    limit,
    typed,
    isFiltered: computed(() => !!typed.value || tags.value.length > 0),
    showMore: () => (limit.value += page),
  })
}
