import { shallowRef } from 'vue'
import { latestItems, type OpenedItem } from '@/areas/library'
import { openStandaloneDialog, openDialog } from '@/kit/dialogs'
import type { MealSummary, ShownFood } from './nutrients'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newFoodModal: true
    foodInfoModal: true
    viewFoodOptions: true
  }
}

interface Opened extends OpenedItem {
  /** The initial name of a new food. */
  readonly name?: string
  /** Called with the id of the new food. If set, the dialog closes after saving. */
  readonly onCreated?: (foodId: string) => void
}
export const openedFood = shallowRef<Opened>({})

const open = (item: Opened) => {
  openedFood.value = item
  openDialog('newFoodModal', { staticBackdrop: true })
}
/** Opens the dialog for a new food. Without `onCreated`, the dialog stays open after saving, for the next food. */
export const openNewFood = ({ name = '', onCreated }: Pick<Opened, 'name' | 'onCreated'> = {}) =>
  open({ name: name.trim(), onCreated })
export const openFood = (id: string) => open({ id })
export const openFoodToApprove = (id: string) => open({ id, isForApproval: true })

/** The content of the information dialog: a food, or the total energy and nutrients of a meal. */
export const shownInfo = shallowRef<{ readonly food?: ShownFood; readonly summary?: MealSummary }>({})
const openInfo = (shown: typeof shownInfo.value) => {
  shownInfo.value = shown
  void openStandaloneDialog('foodInfoModal', () => import('./foodInfoModal.vue'))
}
export const openFoodInfo = (food: ShownFood) => openInfo({ food })
export const openMealSummary = (summary: MealSummary) => openInfo({ summary })

export const foodWithOptions = shallowRef<ShownFood>()
/** Shows which foods can replace 100 g of a generic food, and how much of each. */
export const openFoodOptions = (food: ShownFood) => {
  foodWithOptions.value = food
  void openStandaloneDialog('viewFoodOptions', () => import('./viewFoodOptions.vue'))
}

export const latestFoods = latestItems()
