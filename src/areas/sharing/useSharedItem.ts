import { computed, type Ref } from 'vue'
import { wordOf } from '@/both/itemKinds'
import { currentLanguage } from '@/i18n'
import type { SharedItem } from './openers'

/** What the dialogs need to know about the item that is assigned or removed. */
export const useSharedItem = (item: Ref<SharedItem | undefined>) => ({
  /** Whether the item is on a certain day of the calendar. */
  hasDate: computed(() => item.value?.kind === 'workout' || item.value?.kind === 'program'),
  /** Whether days can be chosen now or later. */
  mayHaveDays: computed(() => item.value?.kind === 'nutritionPlan'),
  /** The kind of the item, in the user's language. */
  word: computed(() => (item.value ? wordOf(item.value.kind, currentLanguage.value) : '')),
})
