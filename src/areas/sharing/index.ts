import { defineAsyncComponent } from 'vue'

export { sharingActions } from './actions'
export { namesText, NOBODY, peopleText, type Choice, type Named } from './choice'
export { tagsOf } from './groupTags'
export { clientFilter, useMeantClients } from './meantClients'
export { useSearch } from './useSearch'
export { planDaysFault, repeatDatesOf } from './planDays'
/** Chooses some clients, all, all but some, or whoever has one of some tags. */
export const ClientsPicker = defineAsyncComponent(() => import('./ClientsPicker.vue'))
/** Chooses by tags alone. */
export const TagsPicker = defineAsyncComponent(() => import('./TagsPicker.vue'))
/** The same by their names alone, for a list that is known. */
export const PeopleList = defineAsyncComponent(() => import('./PeopleList.vue'))
/** A day, or a series of them: `<PlanDaysFields v-model:day="day" v-model:repetition="repetition" … />`. */
export const PlanDaysFields = defineAsyncComponent(() => import('./PlanDaysFields.vue'))
