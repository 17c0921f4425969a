import { defineAsyncComponent } from 'vue'

export const SelectColorThemeModal = defineAsyncComponent(() => import('./selectColorThemeModal.vue'))
