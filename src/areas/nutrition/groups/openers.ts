import { shallowRef } from 'vue'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewGroupNutriModal: true
    groupPlansAssignationModal: true
  }
}

interface OpenedGroup {
  /** Undefined for a new group. */
  groupId?: string
  /** The plans with which a new group starts. */
  planIds?: readonly string[]
  saved?: () => unknown
}
export const openedGroup = shallowRef<OpenedGroup>({})
const open = (group: OpenedGroup) => {
  openedGroup.value = group
  void openStandaloneDialog('viewGroupNutriModal', () => import('./viewGroupNutriModal.vue'))
}
/** Opens a group of plans. Without `groupId`, opens a new group. Users who may not edit the group can only read it. */
export const openGroup = (groupId?: string) => open({ groupId })
/** Opens a new group that contains these library plans. */
export const openNewGroup = (planIds: readonly string[], saved: () => unknown) => open({ planIds, saved })

interface Assignment {
  clientId: string
  /** Called with the ids of the copies that the client has received. */
  onAssigned: (planIds: readonly string[]) => unknown
}
export const openedAssignment = shallowRef<Assignment>()
/** Lets the trainer choose a group of plans, and assigns all plans of the group to the client. */
export const openGroupForClient = (assignment: Assignment) => {
  openedAssignment.value = assignment
  void openStandaloneDialog('groupPlansAssignationModal', () => import('./groupPlansAssignationModal.vue'))
}
