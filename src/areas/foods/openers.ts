import { shallowRef } from 'vue'
import { latestItems, type OpenedItem } from '@/areas/library'
import { openBeside, openDialog } from '@/kit/dialogs'
import type { MealSummary, ShownFood } from './nutrients'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newFoodModal: true
    foodInfoModal: true
    viewFoodOptions: true
  }
}

interface Opened extends OpenedItem {
  /** Of a new one, to begin with. */
  readonly name?: string
  /** Gets the id of a food that was made on the way to something else, for which the dialog closes. */
  readonly made?: (foodId: string) => void
}
export const openedFood = shallowRef<Opened>({})

const open = (what: Opened) => {
  openedFood.value = what
  openDialog('newFoodModal', { staticBackdrop: true })
}
/** Without `made` the dialog stays open for the next food. */
export const openNewFood = ({ name = '', made }: Pick<Opened, 'name' | 'made'> = {}) =>
  open({ name: name.trim(), made })
export const openFood = (id: string) => open({ id })
export const openFoodToValidate = (id: string) => open({ id, validates: true })

/** A food, or the totals of a meal. Wherever foods are shown, nothing has to stand in the page for it. */
export const shownInfo = shallowRef<{ readonly food?: ShownFood; readonly summary?: MealSummary }>({})
const openInfo = (shown: typeof shownInfo.value) => {
  shownInfo.value = shown
  void openBeside('foodInfoModal', () => import('./foodInfoModal.vue'))
}
export const openFoodInfo = (food: ShownFood) => openInfo({ food })
export const openMealSummary = (summary: MealSummary) => openInfo({ summary })

export const foodWithOptions = shallowRef<ShownFood>()
/** Shows what replaces 100 g of a generic food. */
export const openFoodOptions = (food: ShownFood) => {
  foodWithOptions.value = food
  void openBeside('viewFoodOptions', () => import('./viewFoodOptions.vue'))
}

export const latestFoods = latestItems()
