/** For the opener in the agenda, which loads it when it is needed. */
export { default as ViewEventModalPt } from './viewEventModalPt.vue'
export { editAgendaItem } from './edited'
export { default as ItemOwner } from './ItemOwner.vue'
export { default as PossibleClients } from './PossibleClients.vue'
