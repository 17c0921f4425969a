import { sessionKey } from '@/core/session'

/** The id of the client or professional whose chat opens next. */
export const selectedChat = sessionKey<string>('selected-chat', { keep: 'account' })

export const chooseChatWith = (person: { readonly _id: string }) => selectedChat.set(person._id)
export const clearSelectedChat = () => selectedChat.clear()
