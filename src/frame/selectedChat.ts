import { sessionKey } from '@/core/session'

/** With whom the chat opens, by the id of the own document; it finds the conversation by itself. */
export const selectedChat = sessionKey<string>('selected-chat', { keep: 'account' })

export const chooseChatWith = (person: { readonly _id: string }) => selectedChat.set(person._id)
export const chooseNoChat = () => selectedChat.clear()
