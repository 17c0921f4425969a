import { ref, watch } from 'vue'

/** A search in a list that is shown page by page; a new one begins with a short page. */
export const useSearch = (pageSize: number) => {
  const search = ref('')
  const limit = ref(pageSize)
  watch(search, () => (limit.value = pageSize))
  return { search, limit }
}
