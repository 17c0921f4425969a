import { defineAsyncComponent } from 'vue'

export { sharingActions } from './actions'
export { namesText, NOBODY, peopleText, type PeopleSelection, type NamedPeople } from './choice'
export { tagsOf } from './groupTags'
export { clientFilter, useSelectedClients } from './selectedClients'
export { useSearch } from './useSearch'
export { planDaysFault, repeatDatesOf } from './planDays'
/** Selects clients: some clients, all, all except some, or all with certain tags. */
export const ClientsPicker = defineAsyncComponent(() => import('./ClientsPicker.vue'))
/** Selects people by tags only. */
export const TagsPicker = defineAsyncComponent(() => import('./TagsPicker.vue'))
/** Selects people by name only. The parent component provides the list. */
export const PeopleList = defineAsyncComponent(() => import('./PeopleList.vue'))
/** Chooses one day or a repetition: `<PlanDaysFields v-model:day="day" v-model:repetition="repetition" … />`. */
export const PlanDaysFields = defineAsyncComponent(() => import('./PlanDaysFields.vue'))
