import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const foodScreens: Screens = {
  libraryFood: renderLayoutLibrary(
    () => import('./libraryFood.vue'),
    () => import('./newFoodModal.vue'),
  ),
}
