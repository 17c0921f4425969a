import { nameOf } from '@/both/people'
import { now } from '../../clock'
import { db } from '../../store/store'

function conversationWith(clientId: string) {
  const known = db.Conversations.findOne({ clientId, active: true })
  if (known) return known._id
  const { personalData, imgId, subscriptionData } = db.Clients.findOne(clientId)!
  const { professionalId } = subscriptionData
  const professional = db.Professionals.findOne(professionalId)?.personalData
  return db.Conversations.insert({
    clientId,
    clientName: nameOf(personalData),
    clientImage: imgId,
    professionalId,
    professionalName: nameOf(professional),
    professionalImage: professional?.images?.profileId,
    active: true,
  })
}

/** Writes to a client in the professional's name. */
export function sendFirstMessage(clientId: string, content: string) {
  const { professionalId } = db.Clients.findOne(clientId)!.subscriptionData
  const createdAt = now()
  db.Messages.insert({
    from: { _id: professionalId },
    to: { _id: clientId },
    type: 'text',
    content,
    createdAt,
    seen: false,
  })
  db.Conversations.change(conversationWith(clientId), conversation =>
    Object.assign(conversation, {
      type: 'text',
      lastMessageText: content,
      lastMessageDate: createdAt,
      clientRead: false,
      professionalRead: true,
    }),
  )
}
