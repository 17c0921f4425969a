import { defineAsyncComponent } from 'vue'

export { openForm, openFormAnswers, openInitialFormAnswers, openNewForm, showForm } from './openers'
const loadPendingForms = () => import('./PendingForms.vue')
/** On a client's home. */
export const PendingForms = defineAsyncComponent(loadPendingForms)
export const fetchPendingForms = () => void loadPendingForms().catch(() => {})
/** Chooses a form of the library by its id: `<FormPicker v-model="formId" />`. */
export const FormPicker = defineAsyncComponent(() => import('./FormPicker.vue'))
