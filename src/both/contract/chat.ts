import { z } from 'zod'
import { id, idOf, type Shape } from './define'

export const conversationShape = z.looseObject({
  _id: idOf('Conversations'),
  clientId: z.string(),
  clientName: z.string().optional(),
  clientImage: z.string().optional(),
  clientRead: z.boolean().optional(),
  professionalId: z.string().optional(),
  professionalName: z.string().optional(),
  professionalImage: z.string().optional(),
  professionalRead: z.boolean().optional(),
  active: z.boolean().optional(),
  /** Of the last message; any other value than "audio" and "photo" stands for text. */
  type: z.string().optional(),
  lastMessageText: z.string().optional(),
  lastMessageDate: z.date().optional(),
})
export type Conversation = Shape<typeof conversationShape>

export const messageShape = z.looseObject({
  _id: idOf('Messages'),
  from: z.looseObject({ _id: id }),
  to: z.looseObject({ _id: id }),
  /** "photo" and "audio"; anything else is a text. */
  type: z.string().optional(),
  content: z.string(),
  duration: z.string().optional(),
  createdAt: z.date(),
  seen: z.boolean().optional(),
})
export type Message = Shape<typeof messageShape>
