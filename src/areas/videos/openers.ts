import { shallowRef } from 'vue'
import { latestItems, type OpenedItem } from '@/areas/library'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewVideoSessionModal: true
  }
}

export const openedVideo = shallowRef<OpenedItem>({})

export const latestVideos = latestItems()

const open = (what: OpenedItem) => {
  openedVideo.value = what
  openDialog('viewVideoSessionModal', { staticBackdrop: true })
}
export const openNewVideo = () => open({})
export const openVideo = (id: string) => open({ id })
export const openVideoToApprove = (id: string) => open({ id, isForApproval: true })
