import { renderPageClub, type Screens } from '@/frame/render'

export const clubScreens = {
  traloClubHome: renderPageClub(() => import('./traloClubHome.vue')),
  traloClubTerms: renderPageClub(() => import('./traloClubTerms.vue')),
} satisfies Screens
