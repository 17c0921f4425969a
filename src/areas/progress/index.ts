import { defineAsyncComponent } from 'vue'

export { checkMetric, NO_METRIC, unitOf } from './metricValues'
export const MetricFields = defineAsyncComponent(() => import('./MetricFields.vue'))
export { bodyMeasures, measureOf, valueIn } from './measures'
