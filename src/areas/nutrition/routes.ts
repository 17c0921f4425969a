import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const nutritionScreens: Screens = {
  libraryNutrition: renderLayoutLibrary(() => import('./libraryNutrition.vue')),
}
