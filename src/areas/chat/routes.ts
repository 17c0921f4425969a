import { renderLayoutH, type Screens } from '@/frame/render'

const chat = renderLayoutH(() => import('./Chat.vue'))

export const chatScreens = { chat, Chat: chat } satisfies Screens
