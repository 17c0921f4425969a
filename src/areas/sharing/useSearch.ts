import { ref, watch } from 'vue'

/** The search text and the page length of a long list. A new search starts with one page. */
export const useSearch = (pageSize: number) => {
  const search = ref('')
  const limit = ref(pageSize)
  watch(search, () => (limit.value = pageSize))
  return { search, limit }
}
