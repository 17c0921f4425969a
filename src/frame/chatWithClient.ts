import type { Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import { Conversations } from '@/collections'
import { sessionKey } from '@/core/session'

/** What the chat screen opens: a partner, the header of the conversation, and the conversation itself. */
export const selectedChat = sessionKey<string>('selected-chat', { keep: 'account' })
export const selectedChatProfile = sessionKey<{
  _id: string
  name: string
  imgId?: string
  archived?: boolean
}>('selected-chat-profile')
export const selectedConversation = sessionKey<string>('selected-conversation')

export const chooseChatWith = (client: Client) => {
  const conversation = Conversations.findOne({ clientId: client._id, active: true })
  selectedChat.set(client._id)
  selectedChatProfile.set({
    _id: client._id,
    name: fullName(client),
    imgId: client.imgId,
    archived: client.subscriptionData.archived,
  })
  selectedConversation.set(conversation?._id)
}

export const chooseNoChat = () => selectedChat.clear()
