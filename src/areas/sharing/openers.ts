import { shallowRef } from 'vue'
import type { GivenKind } from '@/both/itemKinds'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewAsignmentModal: true
    viewUnAsignmentModal: true
  }
}

/** An item of the library that can be assigned to clients. */
export interface SharedItem {
  kind: GivenKind
  _id: string
  name: string
}

/** The item that the open dialog assigns to clients. */
export const itemToAssign = shallowRef<SharedItem>()
/** Opens the dialog that assigns an item to many clients. */
export const openAssignment = (item: SharedItem) => {
  itemToAssign.value = item
  void openStandaloneDialog('viewAsignmentModal', () => import('./viewAsignmentModal.vue'))
}

/** The item that the open dialog removes from clients. */
export const itemToUnassign = shallowRef<SharedItem>()
/** Opens the dialog that removes an item from the calendars of many clients. */
export const openUnassignment = (item: SharedItem) => {
  itemToUnassign.value = item
  void openStandaloneDialog('viewUnAsignmentModal', () => import('./viewUnAsignmentModal.vue'))
}
