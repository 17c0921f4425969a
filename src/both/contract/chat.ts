import { z } from 'zod'
import { voiceNote } from './calEvents'
import { added, done, id, idOf, method, moment, MOST_CLIENTS, publication, text, type Shape } from './define'

/** Between a client and somebody of the team, or between the team's owner and a collaborator. */
export const conversationShape = z.looseObject({
  _id: idOf('Conversations'),
  clientId: z.string().optional(),
  clientName: z.string().optional(),
  clientImage: z.string().optional(),
  clientArchived: z.boolean().optional(),
  clientRead: z.boolean().optional(),
  professionalId: z.string().optional(),
  professionalName: z.string().optional(),
  professionalImage: z.string().optional(),
  professionalRead: z.boolean().optional(),
  managerId: z.string().optional(),
  managerName: z.string().optional(),
  managerImage: z.string().optional(),
  managerRead: z.boolean().optional(),
  collaboratorId: z.string().optional(),
  collaboratorName: z.string().optional(),
  collaboratorImage: z.string().optional(),
  collaboratorArchived: z.boolean().optional(),
  collaboratorRead: z.boolean().optional(),
  active: z.boolean().optional(),
  /** Of the last message; any other value than "audio" and "photo" stands for text. */
  type: z.string().optional(),
  lastMessageText: z.string().optional(),
  /** Who wrote it; unknown of messages from before this was noted. */
  lastMessageFrom: z.string().optional(),
  lastMessageDate: moment.optional(),
})
export type Conversation = Shape<typeof conversationShape>

export const messageShape = z.looseObject({
  _id: idOf('Messages'),
  from: z.looseObject({ _id: id }),
  to: z.looseObject({ _id: id }),
  /** "photo" and "audio"; anything else is a text. */
  type: z.string().optional(),
  /** The text; of a photo the file's id with its extension, of a voice note the file's id. */
  content: z.string(),
  duration: z.string().optional(),
  createdAt: moment,
  seen: z.boolean().optional(),
  removed: z.boolean().optional(),
  /** Tells by itself that a client has cancelled a session. */
  canceledSession: z.boolean().optional(),
})
export type Message = Shape<typeof messageShape>

const photo = z.object({
  type: z.literal('photo'),
  /** Of the file in `Images`, with its extension. */
  id: text(100),
})
export const messageContent = z.union([text(10_000).min(1), photo, voiceNote])
export type MessageContent = Shape<typeof messageContent>

const target = z.enum(['clients', 'team'])
/** Somebody to chat with, known by the own document. */
const partner = z.union([idOf('Clients'), idOf('Professionals')])
const conversationId = idOf('Conversations').nullish()

export const methods = {
  addMessage: method(
    'signedIn',
    [
      z.object({
        _content: messageContent,
        _to: partner,
        _target: target,
        /** Older pages tell of a task or a session that is done or cancelled: the server does so itself. */
        _calEventCompleted: z.literal(true).optional(),
        /** Of the partner's messages, the last one that the writer had seen; null where there was none. */
        _lastShown: added(idOf('Messages').nullable()),
      }),
    ],
    done,
  ),
  /** To each of these clients who is not archived. Gives how many can read it: whoever has no access yet finds it later. */
  addMessageToMultipleClients: method(
    'team',
    [
      z.object({
        _content: messageContent,
        _target: z.literal('clients'),
        allClients: z.array(idOf('Clients')).max(20_000),
        /** Whether they were picked one by one, and are no whole audience. */
        _byName: added(z.boolean()),
      }),
    ],
    z.number(),
  ),
  removeMessage: method('team', [idOf('Messages'), conversationId], done),
  /** The partner's id, one's own, and the conversation. */
  readMessage: method('signedIn', [partner, partner, conversationId], done),
  /** One's own id, the partner's, and the conversation. */
  markUnreadMessage: method('team', [partner, partner, conversationId], done),
}

export const publications = {
  /**
   * A client's own conversations; of the team each member's, with the assigned clients or with all: what is unread
   * stands first, then the latest, and last those to whom nobody has written yet, as clients. The counts tell how many
   * match in all, and how many others are unread, assigned or not.
   */
  allConversationsClients: publication(
    'signedIn',
    [
      z.enum(['assigned', 'all']).optional(),
      z.object({ limit: z.int().min(1).max(MOST_CLIENTS), search: text(200) }).optional(),
    ],
    ['Conversations', 'Clients'],
    ['partners', 'unread', 'unreadBeyond'],
  ),
  /** The conversation with one client, and the client. */
  conversationWith: publication('team', [partner], ['Conversations', 'Clients']),
  allConversationsTeam: publication('team', [], ['Conversations']),
  /** Whoever of the team looks after the client. */
  singleCollaboratorForClient: publication('client', [], ['Professionals']),
  /** The newest messages between the caller and a partner. */
  messagesWithPartner: publication(
    'signedIn',
    [partner, z.number().int().positive().max(100_000)],
    ['Messages'],
  ),
}
