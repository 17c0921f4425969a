import { renderLayoutH, renderPage, type Screens } from '@/frame/render'

export const academyScreens = {
  traloAcademyHome: renderLayoutH(() => import('./traloAcademyHome.vue')),
  traloAcademyDetail: renderLayoutH(() => import('./traloAcademyDetail.vue')),
  traloAcademyPack: renderLayoutH(() => import('./traloAcademyPack.vue')),
  traloAcademyCourse: renderPage(() => import('./traloAcademyCourse.vue')),
  courseCheckoutCompleted: renderLayoutH(() => import('./courseCheckoutCompleted.vue')),
} satisfies Screens
