import { defineAsyncComponent } from 'vue'
import type { VideoSession } from '@/both/contract/videos'

/** The fields of a video that are copied to tasks, sessions and posts. */
export type PickedVideo = Pick<VideoSession, '_id' | 'name' | 'url' | 'description'>
export { openVideoToApprove } from './openers'
/** The dialog that shows, edits and creates videos. Screens that open videos have to contain this component. */
export const ViewVideoSessionModal = defineAsyncComponent(() => import('./viewVideoSessionModal.vue'))
/** A field to choose a video of the library, with a search: `<VideoPicker v-model="video" />`. */
export const VideoPicker = defineAsyncComponent(() => import('./VideoPicker.vue'))
