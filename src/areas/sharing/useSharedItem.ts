import { computed, ref, watch, type Ref } from 'vue'
import { wordOf } from '@/both/itemKinds'
import { currentLanguage } from '@/i18n'
import type { SharedItem } from './openers'

/** An item that many clients are given or lose, and the search for them; a new search begins with a short page. */
export const useSharedItem = (item: Ref<SharedItem | undefined>, pageSize: number) => {
  const search = ref('')
  const limit = ref(pageSize)
  watch(search, () => (limit.value = pageSize))
  return {
    search,
    limit,
    /** Whether it stands on a day of a calendar. */
    hasDate: computed(() => item.value?.kind === 'workout' || item.value?.kind === 'program'),
    /** Its kind in the reader's language. */
    word: computed(() => (item.value ? wordOf(item.value.kind, currentLanguage.value) : '')),
  }
}
