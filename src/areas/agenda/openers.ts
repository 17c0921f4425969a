import { shallowRef } from 'vue'
import { openBeside } from '@/kit/dialogs'
import type { AgendaItemRef } from './items'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewEventModalPt: true
  }
}

export const openedItem = shallowRef<AgendaItemRef>()

/** Shows one item of the agenda; no screen has to hold anything for it. */
export const openAgendaItem = ({ _id, type }: AgendaItemRef) => {
  openedItem.value = { _id, type }
  void openBeside('viewEventModalPt', () => import('./viewEventModalPt.vue'))
}
