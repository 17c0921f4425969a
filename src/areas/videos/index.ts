import { defineAsyncComponent } from 'vue'
import type { VideoSession } from '@/both/contract/videos'

/** What days, sessions and posts copy of a video. */
export type PickedVideo = Pick<VideoSession, '_id' | 'name' | 'url' | 'description'>
export { openVideoToValidate } from './openers'
/** Shows, changes and makes videos. */
export const ViewVideoSessionModal = defineAsyncComponent(() => import('./viewVideoSessionModal.vue'))
/** Chooses a video of the library, with a search: `<VideoPicker v-model="video" />`. */
export const VideoPicker = defineAsyncComponent(() => import('./VideoPicker.vue'))
