import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const foodScreens = {
  libraryFood: renderLayoutLibrary(
    () => import('./libraryFood.vue'),
    () => import('./newFoodModal.vue'),
  ),
} satisfies Screens
