export { default as LineChart } from './LineChart.vue'
export type { ChartPoint } from './ticks'
