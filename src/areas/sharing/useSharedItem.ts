import { computed, type Ref } from 'vue'
import { wordOf } from '@/both/itemKinds'
import { currentLanguage } from '@/i18n'
import type { SharedItem } from './openers'

/** An item that many clients are given or lose. */
export const useSharedItem = (item: Ref<SharedItem | undefined>) => ({
  /** Whether it stands on a day of a calendar. */
  hasDate: computed(() => item.value?.kind === 'workout' || item.value?.kind === 'program'),
  /** Whether days can be chosen for it at once, or later. */
  mayHaveDays: computed(() => item.value?.kind === 'nutritionPlan'),
  /** Its kind in the reader's language. */
  word: computed(() => (item.value ? wordOf(item.value.kind, currentLanguage.value) : '')),
})
