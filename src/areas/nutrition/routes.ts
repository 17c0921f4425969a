import { renderLayoutH, renderLayoutLibrary, renderLayoutProgram, type Screens } from '@/frame/render'

export const nutritionScreens = {
  libraryNutrition: renderLayoutLibrary(() => import('./libraryNutrition.vue')),
  librarygroupNutritionPlan: renderLayoutLibrary(() => import('./groups/libraryGroupNutriPlan.vue')),
  libraryNutriPrograms: renderLayoutLibrary(() => import('./programs/libraryProgramsNutri.vue')),
  libraryProgramsNutritionView: renderLayoutH(() => import('./programs/libraryProgramsNutritionView.vue')),
  clientNutrition: renderLayoutProgram(
    () => import('./ofClient/clientNutrition.vue'),
    () => import('./ofClient/clientNutritionModals.vue'),
  ),
  clientNutritionProgram: renderLayoutProgram(() => import('./ofClient/clientNutritionProgram.vue')),
  clientNutritionNew: renderLayoutProgram(() => import('./ofClient/clientNutritionNew.vue')),
} satisfies Screens
