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

const queryParameter = (name: string) =>
  computed(() => (router.currentRoute.value.query[name] as string | undefined) || undefined)

/** The id of the calendar task from which the client opened the form. Saving the form completes this task. */
export const task = queryParameter('event')
export const shownPhotoId = queryParameter('photo')

/** Returns to the list of photos. Goes back in the browser's history if the list was the previous page. */
export const backToPhotos = () => {
  const before = history.state?.back as string | undefined
  return before && router.resolve(before).name === 'viewPhotos'
    ? goBack()
    : router.replace({ name: 'viewPhotos' })
}
export const showPhoto = (photo: string) => go('viewPhotoFull', undefined, { photo })
export const leavePhotos = () => (history.state?.back ? goBack() : go('metrics'))

// For trainers. These dialogs only exist on the page `clientEvolution`.
export const openNewStats = () => openDialog('newStatsModal')
export const openNewPhotos = () => openDialog('newPhotosModal')
export const openNewMetric = () => openDialog('newMetricModal')
