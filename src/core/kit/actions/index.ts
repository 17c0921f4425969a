export { default as ActionButton } from './ActionButton.vue'
export { default as LoadingOverlay } from './LoadingOverlay.vue'
export { PartlyDone, series } from './series'
export { useAction } from './useAction'
