import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const recipeScreens: Screens = {
  libraryRecipes: renderLayoutLibrary(
    () => import('./libraryRecipes.vue'),
    () => import('./viewRecipeModal.vue'),
  ),
}
