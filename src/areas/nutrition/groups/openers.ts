import { shallowRef } from 'vue'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewGroupNutriModal: true
    groupPlansAssignationModal: true
  }
}

/** A new group has no id yet. */
export const openedGroup = shallowRef<{ groupId?: string }>({})
/** Whoever may not change the group reads it. */
export const openGroup = (groupId?: string) => {
  openedGroup.value = { groupId }
  void openBeside('viewGroupNutriModal', () => import('./viewGroupNutriModal.vue'))
}

interface Receiver {
  clientId: string
  /** Gets the ids of the copies. */
  given: (planIds: readonly string[]) => unknown
}
export const receiver = shallowRef<Receiver>()
/** Gives a client all plans of a group. */
export const openGroupForClient = (client: Receiver) => {
  receiver.value = client
  void openBeside('groupPlansAssignationModal', () => import('./groupPlansAssignationModal.vue'))
}
