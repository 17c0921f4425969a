import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const recipeScreens = {
  libraryRecipes: renderLayoutLibrary(
    () => import('./libraryRecipes.vue'),
    () => import('./viewRecipeModal.vue'),
  ),
} satisfies Screens
