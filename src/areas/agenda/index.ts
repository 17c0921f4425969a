import { defineAsyncComponent } from 'vue'

export const AgendaNavBar = defineAsyncComponent(() => import('./agendaNavBar.vue'))
