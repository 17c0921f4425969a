import { defineAsyncComponent } from 'vue'

export { openDocumentToApprove } from './openers'
export const NewDocumentModal = defineAsyncComponent(() => import('./newDocumentModal.vue'))
