import { defineAsyncComponent } from 'vue'

export { openNewPhotos, openNewStats } from './openers'
/** For the screens of a client's file, which open them by `openNewStats` and `openNewPhotos`. */
export const NewStatsModal = defineAsyncComponent(() => import('./newStatsModal.vue'))
export const NewPhotosModal = defineAsyncComponent(() => import('./newPhotosModal.vue'))
/** What a measure of one's own needs, also where it is made for everybody. */
export { checkMetric, NO_METRIC, unitOf, type MetricValues } from './metricValues'
export const MetricFields = defineAsyncComponent(() => import('./MetricFields.vue'))
export { bodyMeasures, measureOf, valueIn } from './measures'
