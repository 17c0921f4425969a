import { renderLayoutH, type Screens } from '@/frame/render'

export const eatingScreens = {
  nutrition: renderLayoutH(() => import('./nutrition.vue')),
  nutritionCalendar: renderLayoutH(() => import('./nutritionCalendar.vue')),
  nutritionPlan: renderLayoutH(() => import('./nutritionPlan.vue')),
  recipeBook: renderLayoutH(() => import('./recipeBook.vue')),
  recipeView: renderLayoutH(() => import('./recipeView.vue')),
} satisfies Screens
