import { computed } from 'vue'
import { go, goBack, router } from '@/core/routing'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newStatsModal: true
    newPhotosModal: true
    newMetricModal: true
  }
}

const inAddress = (name: string) =>
  computed(() => (router.currentRoute.value.query[name] as string | undefined) || undefined)

/** The task of the calendar from which a client has come, and which an entry completes. */
export const task = inAddress('event')
export const shownPhoto = inAddress('photo')

/** Opened from the list of photos, it leaves that one's own way back as it is. */
export const backToPhotos = () => {
  const before = history.state?.back as string | undefined
  return before && router.resolve(before).name === 'viewPhotos'
    ? goBack()
    : router.replace({ name: 'viewPhotos' })
}
export const showPhoto = (photo: string) => go('viewPhotoFull', undefined, { photo })
export const leavePhotos = () => (history.state?.back ? goBack() : go('metrics'))

/** For trainers, on the screens of a client's file that hold these dialogs. */
export const openNewStats = () => openDialog('newStatsModal')
export const openNewPhotos = () => openDialog('newPhotosModal')
export const openNewMetric = () => openDialog('newMetricModal')
