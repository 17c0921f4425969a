import { defineAsyncComponent } from 'vue'

declare module '@/kit/dialogs' {
  interface Dialogs {
    selectColorThemeModal: true
  }
}

export const SelectColorThemeModal = defineAsyncComponent(() => import('./selectColorThemeModal.vue'))
