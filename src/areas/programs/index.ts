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
/** The same by their names alone, for a list that is known. */
export const PeopleList = defineAsyncComponent(() => import('./sharing/PeopleList.vue'))
export { countOf, NOBODY, type Choice, type Named } from './sharing/choice'
