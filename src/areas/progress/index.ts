import { defineAsyncComponent } from 'vue'

export { openNewPhotos, openNewStats } from './openers'
/** For the screens of a client's file, which open them by `openNewStats` and `openNewPhotos`. */
export const NewStatsModal = defineAsyncComponent(() => import('./newStatsModal.vue'))
export const NewPhotosModal = defineAsyncComponent(() => import('./newPhotosModal.vue'))
