import { computed, shallowRef } from 'vue'
import { teamCollaborators } from '@/core/whoAmI'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newCollaboratorModalId: true
    viewCollaboratorModal: true
  }
}

export const openNewCollaborator = () => openDialog('newCollaboratorModalId')

const selectedId = shallowRef<string>()
/** The team member whose dialog is open. */
export const selectedCollaborator = computed(() =>
  teamCollaborators.value?.find(({ _id }) => _id === selectedId.value),
)
export const openCollaborator = (id: string) => {
  selectedId.value = id
  openDialog('viewCollaboratorModal')
}
