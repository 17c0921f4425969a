import { computed, type Ref } from 'vue'
import { wordOf } from '@/both/itemKinds'
import { currentLanguage } from '@/i18n'
import type { SharedItem } from './openers'

/** Properties of the item that is assigned to clients or removed from them, for both dialogs. */
export const useSharedItem = (item: Ref<SharedItem | undefined>) => ({
  /** Whether the item is on a certain day of the calendar. */
  hasDate: computed(() => item.value?.kind === 'workout' || item.value?.kind === 'program'),
  /** Whether the item can be assigned with or without days. Without them, the days are planned later. */
  canHaveDays: computed(() => item.value?.kind === 'nutritionPlan'),
  /** The kind of the item, in the user's language. */
  kindText: computed(() => (item.value ? wordOf(item.value.kind, currentLanguage.value) : '')),
})
