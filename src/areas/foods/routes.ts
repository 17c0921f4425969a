import { renderLayoutLibrary, type Screens } from '@/frame/render'

export const foodScreens = {
  libraryFood: renderLayoutLibrary(
    () => import('./libraryFood.vue'),
    () => import('./newFoodModal.vue'),
  ),
} satisfies Screens
