export { default as FilterButtons } from './FilterButtons.vue'
export { default as FilterDrawer } from './FilterDrawer.vue'
export { default as FilterQuestion } from './FilterQuestion.vue'
