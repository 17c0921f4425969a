import { defineAsyncComponent } from 'vue'

export const selectColorThemeModal = defineAsyncComponent(() => import('./selectColorThemeModal.vue'))
