import type { Message } from '@/both/contract/chat'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { call } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    chatsHistoryModal: true
  }
}

export const historyColChats = sessionKey<{
  client: Client
  member: Professional
  messages: readonly Message[]
}>('historyColChats')

const MOST_MESSAGES = 150

/** Shows the conversation of a team member and a client. */
export const openChatsHistory = async (client: Client, member: Professional) => {
  const messages = await call('getChatsByCol', member._id, client._id, MOST_MESSAGES)
  historyColChats.set({ client, member, messages })
  void openStandaloneDialog('chatsHistoryModal', () => import('./chatsHistoryModal.vue'))
}
