import { renderLayoutH, type Screens } from '@/core/routing/render'

const chat = renderLayoutH(() => import('./Chat.vue'))

export const chatScreens: Screens = { chat, Chat: chat }
