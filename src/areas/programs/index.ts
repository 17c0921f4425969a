import { defineAsyncComponent } from 'vue'

export {
  openAssignment,
  openProgramOfClient,
  openProgramToValidate,
  openProgramView,
  openUnassignment,
  type SharedItem,
} from './openers'
export { sharingActions } from './sharing/actions'
/** Chooses some, all, all but some, or whoever has one of some tags. */
export const PeoplePicker = defineAsyncComponent(() => import('./sharing/PeoplePicker.vue'))
export { countOf, NOBODY, type Choice } from './sharing/choice'
