import { renderLayoutH, type Screens } from '@/frame/render'

const group = renderLayoutH(() => import('./clientGroupView.vue'))

export const groupScreens = {
  groups: renderLayoutH(() => import('./communityGroups.vue')),
  professionalGroupView: group,
  clientGroups: renderLayoutH(() => import('./clientGroups.vue')),
  clientGroupView: group,
} satisfies Screens
