import { defineAsyncComponent } from 'vue'

export { colorOfType, copyOfType, nameOfType, titleAfterTypeChange } from './choices'
export const FilterSessionType = defineAsyncComponent(() => import('./FilterSessionType.vue'))
export const FilterSessionTypes = defineAsyncComponent(() => import('./FilterSessionTypes.vue'))
