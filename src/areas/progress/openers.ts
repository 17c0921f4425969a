import { go } from '@/core/routing'
import { sessionKey } from '@/core/session'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newStatsModal: true
    newPhotosModal: true
    newMetricModal: true
  }
}

/** The task of the calendar that the next measures, or the next photos, complete. */
export const calMetricsId = sessionKey<string>('cal-metrics-id')
export const calImagesId = sessionKey<string>('cal-images-id')
/** Where the photos lead back to. */
export const backUrlImages = sessionKey<'dashboardClient' | 'metrics'>('back-url-images')
export const fullImg = sessionKey<string>('fullImg')

interface Task {
  readonly _id: string
  readonly completed: boolean
}

/** For clients: the form while the task is open, what has come of it afterwards. */
export const openStatsTask = ({ _id, completed }: Task) => {
  calMetricsId.set(completed ? undefined : _id)
  return go(completed ? 'metrics' : 'newStats')
}
export const openPhotosTask = ({ _id, completed }: Task) => {
  calImagesId.set(completed ? undefined : _id)
  backUrlImages.set('dashboardClient')
  return go(completed ? 'viewPhotos' : 'newPhotos')
}

/** Measures and photos of the client's own accord complete nothing. */
export const addStats = () => {
  calMetricsId.clear()
  return go('newStats')
}
export const addPhotos = () => {
  calImagesId.clear()
  return go('newPhotos')
}
export const openPhotos = () => {
  backUrlImages.set('metrics')
  return go('viewPhotos')
}

/** For trainers, on the screens of a client's file that hold these dialogs. */
export const openNewStats = () => openDialog('newStatsModal')
export const openNewPhotos = () => openDialog('newPhotosModal')
