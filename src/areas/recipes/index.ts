import { defineAsyncComponent } from 'vue'

export { openRecipeToValidate } from './openers'
/** The dialog that shows, edits and creates recipes. Required on screens that call `openRecipeToValidate`. */
export const ViewRecipeModal = defineAsyncComponent(() => import('./viewRecipeModal.vue'))
