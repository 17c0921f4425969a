import { defineAsyncComponent } from 'vue'

export { colorOfType, copyOfType, nameOfType } from './choices'
export const FilterSessionType = defineAsyncComponent(() => import('./filterSessionType.vue'))
export const FilterSessionTypes = defineAsyncComponent(() => import('./filterSessionTypes.vue'))
