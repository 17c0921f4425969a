import { defineAsyncComponent } from 'vue'

export { openRecipeToValidate } from './openers'
/** Shows, changes and makes recipes: for every screen that lists any. */
export const ViewRecipeModal = defineAsyncComponent(() => import('./viewRecipeModal.vue'))
