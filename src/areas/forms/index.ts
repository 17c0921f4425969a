import { defineAsyncComponent } from 'vue'

export { openForm, openFormAnswers, openInitialFormAnswers, openNewForm, showForm } from './openers'
const loadPendingForms = () => import('./PendingForms.vue')
/** The forms that the client has not answered yet, for the home screen. */
export const PendingForms = defineAsyncComponent(loadPendingForms)
export const fetchPendingForms = () => void loadPendingForms().catch(() => {})
/** A field to choose a form of the library: `<FormPicker v-model="formId" />`. */
export const FormPicker = defineAsyncComponent(() => import('./FormPicker.vue'))
