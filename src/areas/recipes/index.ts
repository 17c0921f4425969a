import { defineAsyncComponent } from 'vue'

export { openRecipeToValidate } from './openers'
/** The dialog that shows, edits and creates recipes. Screens that call `openRecipeToValidate` have to contain it. */
export const ViewRecipeModal = defineAsyncComponent(() => import('./viewRecipeModal.vue'))
