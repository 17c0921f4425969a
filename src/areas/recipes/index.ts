import { defineAsyncComponent } from 'vue'

export { openRecipeToApprove } from './openers'
/** The dialog that shows, edits and creates recipes. Required on screens that call `openRecipeToApprove`. */
export const ViewRecipeModal = defineAsyncComponent(() => import('./viewRecipeModal.vue'))
