import { renderLayoutH, type Screens } from '@/core/routing/render'

export const progressScreens: Screens = {
  metrics: renderLayoutH(() => import('./metrics.vue')),
  viewPhotos: renderLayoutH(() => import('./viewPhotos.vue')),
  viewPhotoFull: renderLayoutH(() => import('./viewPhotoFull.vue')),
  newStats: renderLayoutH(() => import('./newStats.vue')),
  newPhotos: renderLayoutH(() => import('./newPhotos.vue')),
}
