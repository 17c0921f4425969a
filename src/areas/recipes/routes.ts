import { renderLayoutLibrary, type Screens } from '@/frame/render'

export const recipeScreens = {
  libraryRecipes: renderLayoutLibrary(
    () => import('./libraryRecipes.vue'),
    () => import('./viewRecipeModal.vue'),
  ),
} satisfies Screens
