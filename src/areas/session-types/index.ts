import { defineAsyncComponent } from 'vue'

export { colorOfType, nameOfType, titleAfterTypeChange } from './choices'
export const FilterSessionType = defineAsyncComponent(() => import('./FilterSessionType.vue'))
export const FilterSessionTypes = defineAsyncComponent(() => import('./FilterSessionTypes.vue'))
