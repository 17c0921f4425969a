import { subscribe } from '@/core/connection'
import { renderLayoutH, type Screens } from '@/frame/render'

export const teamScreens = {
  team: {
    ...renderLayoutH(
      () => import('./team.vue'),
      () => import('./collaboratorsModals.vue'),
    ),
    askAhead: () => subscribe('allGuests', () => ['collaborator']),
  },
} satisfies Screens
