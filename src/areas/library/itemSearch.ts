import { computed, reactive, ref, watch } from 'vue'

/** What somebody looks for in a library, a page longer each time that more is wanted. */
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
