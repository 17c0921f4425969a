import { defineAsyncComponent } from 'vue'

export { openForm, openFormAnswers, openInitialFormAnswers, openNewForm, showForm } from './openers'
/** On a client's home. */
export const PendingForms = defineAsyncComponent(() => import('./PendingForms.vue'))
/** Chooses a form of the library by its id: `<FormPicker v-model="formId" />`. */
export const FormPicker = defineAsyncComponent(() => import('./FormPicker.vue'))
