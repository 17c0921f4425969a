import { defineAsyncComponent } from 'vue'

/** What a measure of one's own needs, also where it is made for everybody. */
export { checkMetric, NO_METRIC, unitOf } from './metricValues'
export const MetricFields = defineAsyncComponent(() => import('./MetricFields.vue'))
export { bodyMeasures, measureOf, valueIn } from './measures'
