import { defineAsyncComponent } from 'vue'

export { openDocumentToValidate } from './openers'
export const NewDocumentModal = defineAsyncComponent(() => import('./newDocumentModal.vue'))
