import { computed } from 'vue'
import { go, router } from '@/core/routing'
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

const fromTask = () => (task.value ? { event: task.value } : undefined)
export const backToPhotos = () => ({ name: 'viewPhotos', query: fromTask() })
export const showPhoto = (photo: string) => go('viewPhotoFull', undefined, { ...fromTask(), photo })
export const leavePhotos = () => go(task.value ? 'dashboardClient' : 'metrics')

/** For trainers, on the screens of a client's file that hold these dialogs. */
export const openNewStats = () => openDialog('newStatsModal')
export const openNewPhotos = () => openDialog('newPhotosModal')
export const openNewMetric = () => openDialog('newMetricModal')
