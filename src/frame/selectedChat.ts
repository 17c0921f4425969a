import { sessionKey } from '@/core/session'

/** The person whose chat opens next: the id of this client's or professional's document. */
export const selectedChat = sessionKey<string>('selected-chat', { keep: 'account' })

export const chooseChatWith = (person: { readonly _id: string }) => selectedChat.set(person._id)
export const chooseNoChat = () => selectedChat.clear()
