import { renderLayoutH, type Screens } from '@/core/routing/render'

const chat = renderLayoutH(() => import('./Chat.vue'))

export const chatScreens = { chat, Chat: chat } satisfies Screens
