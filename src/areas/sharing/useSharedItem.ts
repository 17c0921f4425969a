import { computed, type Ref } from 'vue'
import { wordOf } from '@/both/itemKinds'
import { currentLanguage } from '@/i18n'
import type { SharedItem } from './openers'

/** Properties of a library item, for the dialogs that assign the item to clients or remove it from clients. */
export const useSharedItem = (item: Ref<SharedItem | undefined>) => ({
  /** Whether the user chooses a date: the day of a workout, or the first day of a program. */
  hasDate: computed(() => item.value?.kind === 'workout' || item.value?.kind === 'program'),
  /** Whether the item can be assigned without days. The days can then be planned later. */
  canHaveDays: computed(() => item.value?.kind === 'nutritionPlan'),
  /** The kind of the item, in the user's language. */
  kindText: computed(() => (item.value ? wordOf(item.value.kind, currentLanguage.value) : '')),
})
