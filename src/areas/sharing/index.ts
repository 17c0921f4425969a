import { defineAsyncComponent } from 'vue'

export { sharingActions } from './actions'
export { countOf, NOBODY, peopleText, type Choice, type Named } from './choice'
export { openAssignment, openUnassignment, type SharedItem } from './openers'
/** Chooses some, all, all but some, or whoever has one of some tags. */
export const PeoplePicker = defineAsyncComponent(() => import('./PeoplePicker.vue'))
/** The same by their names alone, for a list that is known. */
export const PeopleList = defineAsyncComponent(() => import('./PeopleList.vue'))
