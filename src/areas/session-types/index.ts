import { defineAsyncComponent } from 'vue'

export { colorOfType, copyOfType, nameOfType } from './choices'
export const FilterSessionType = defineAsyncComponent(() => import('./FilterSessionType.vue'))
export const FilterSessionTypes = defineAsyncComponent(() => import('./FilterSessionTypes.vue'))
