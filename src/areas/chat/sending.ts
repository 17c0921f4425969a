import { reactive, shallowReactive } from 'vue'
import type { MessageContent } from '@/both/contract/chat'
import { Clients } from '@/collections'
import { callQuietly, upload } from '@/core/connection'
import { business, isRole } from '@/core/whoAmI'
import { showRefusal } from '@/kit/messages'
import { recordVoiceNote } from '@/kit/voice'
import { ownChatId } from './conversations'

/** Whom a message is for is settled when it is written, whatever is on show when it leaves. */
export interface Addressee {
  id: string
  conversationId?: string
}

/** On its way: shown in the thread until the message itself is there. */
export interface Outgoing {
  key: number
  to: string
  text?: string
  /** The address of the photo, for as long as it is on its way. */
  photo?: string
  progress?: number
}
export const outbox = shallowReactive<Outgoing[]>([])
let lastKey = 0

/** What is being written to whom; it waits there for its writer to come back. */
export const drafts = reactive(new Map<string, string>())

const deliver = (_to: string, _content: MessageContent) => {
  const isWithClient = isRole('client') || !!Clients.findOne(_to)
  return callQuietly('addMessage', { _content, _to, _target: isWithClient ? 'clients' : 'team' })
}

/** Tells why it fails, after `takeBack` has given the writer back what is not sent. */
const whileShown = async (
  item: Omit<Outgoing, 'key'>,
  send: (item: Outgoing) => Promise<unknown>,
  takeBack = () => {},
) => {
  const outgoing = reactive({ ...item, key: ++lastKey })
  outbox.push(outgoing)
  try {
    await send(outgoing)
  } catch (error) {
    takeBack()
    showRefusal(error)
  } finally {
    outbox.splice(
      outbox.findIndex(({ key }) => key === outgoing.key),
      1,
    )
  }
}

export const sendText = (to: string, written: string) => {
  const text = written.replace(/\r?\n$/, '')
  if (!text.trim()) return
  drafts.delete(to)
  const putBack = () => drafts.set(to, [text, drafts.get(to)].filter(Boolean).join('\n'))
  void whileShown({ to, text }, () => deliver(to, text), putBack)
}

const photoMeta = ({ id, conversationId }: Addressee) => ({
  type: 'chatImage',
  professionalId: business.value?._id,
  clientId: isRole('client') ? ownChatId.value : id,
  conversation: conversationId,
})

export const sendPhoto = async (to: Addressee, file: File) => {
  const photo = URL.createObjectURL(file)
  await whileShown({ to: to.id, photo, progress: 0 }, async item => {
    const progressed = (share: number) => (item.progress = share)
    const { _id, extensionWithDot } = await upload('Images', file, photoMeta(to), { progressed })
    await deliver(to.id, { type: 'photo', id: _id + extensionWithDot })
  })
  URL.revokeObjectURL(photo)
}

export const sendVoiceNote = (to: string) =>
  recordVoiceNote({ meta: { to }, handOver: note => deliver(to, note) })

/** Both sides learn that all is read. */
export const readMessages = (partnerId: string, conversationId?: string) =>
  void callQuietly('readMessage', partnerId, ownChatId.value!, conversationId).catch(console.error)
