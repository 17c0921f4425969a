import { renderLayoutH, renderLayoutProgram, type Screens } from '@/frame/render'

export const progressScreens = {
  clientEvolution: renderLayoutProgram(
    () => import('./clientEvolution.vue'),
    () => import('./metricsModals.vue'),
  ),
  metrics: renderLayoutH(() => import('./metrics.vue')),
  newStats: renderLayoutH(() => import('./newStats.vue')),
  newPhotos: renderLayoutH(() => import('./newPhotos.vue')),
  viewPhotos: renderLayoutH(() => import('./viewPhotos.vue')),
  viewPhotoFull: renderLayoutH(() => import('./viewPhotoFull.vue')),
} satisfies Screens
