import { shallowRef } from 'vue'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewGroupNutriModal: true
    groupPlansAssignationModal: true
  }
}

interface OpenedGroup {
  /** A new group has none yet. */
  groupId?: string
  /** What a new group begins with. */
  planIds?: readonly string[]
  saved?: () => unknown
}
export const openedGroup = shallowRef<OpenedGroup>({})
const open = (group: OpenedGroup) => {
  openedGroup.value = group
  void openBeside('viewGroupNutriModal', () => import('./viewGroupNutriModal.vue'))
}
/** Whoever may not change the group reads it. */
export const openGroup = (groupId?: string) => open({ groupId })
/** Makes a new group of plans of the library. */
export const openGroupOf = (planIds: readonly string[], saved: () => unknown) => open({ planIds, saved })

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
