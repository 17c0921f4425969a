import { z } from 'zod'
import { voiceNote } from './calEvents'
import {
  addedLater,
  done,
  id,
  idOf,
  method,
  moment,
  MOST_CLIENTS,
  publication,
  text,
  type Shape,
} from './define'

/** A conversation between a client and a team member, or between the owner of the team and a collaborator. */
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
  /** The type of the last message: "audio", "photo", or any other value for text. */
  type: z.string().optional(),
  lastMessageText: z.string().optional(),
  /** The id of the author of the last message. Missing in older conversations. */
  lastMessageFrom: z.string().optional(),
  lastMessageDate: moment.optional(),
})
export type Conversation = Shape<typeof conversationShape>

export const messageShape = z.looseObject({
  _id: idOf('Messages'),
  from: z.looseObject({ _id: id }),
  to: z.looseObject({ _id: id }),
  /** "photo", "audio", or any other value for text. */
  type: z.string().optional(),
  /** The text, or the id of the file. The id of a photo includes the file's extension. */
  content: z.string(),
  duration: z.string().optional(),
  createdAt: moment,
  seen: z.boolean().optional(),
  removed: z.boolean().optional(),
  /** Whether the message was sent automatically because the client has canceled a session. */
  canceledSession: z.boolean().optional(),
})
export type Message = Shape<typeof messageShape>

const photo = z.object({
  type: z.literal('photo'),
  /** The id of the file in `Images`, with its extension. */
  id: text(100),
})
export const messageContent = z.union([text(10_000).min(1), photo, voiceNote])
export type MessageContent = Shape<typeof messageContent>

const target = z.enum(['clients', 'team'])
/** The id of the other person in the conversation, from `Clients` or `Professionals`. */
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
        /**
         * Only pages of older versions send this field, for messages about completed tasks. The server ignores these
         * messages.
         */
        _calEventCompleted: z.literal(true).optional(),
        /**
         * The id of the partner's last message that the page has shown, or null if there was none. Later messages stay
         * unread.
         */
        _lastShown: addedLater(idOf('Messages').nullable()),
      }),
    ],
    done,
  ),
  /**
   * Sends a message to many clients, except archived ones. Returns how many of them have signed up, and so can read the
   * message now.
   */
  addMessageToMultipleClients: method(
    'team',
    [
      z.object({
        _content: messageContent,
        _target: z.literal('clients'),
        allClients: z.array(idOf('Clients')).max(20_000),
        /**
         * Whether the user has selected each client individually. If so, the call throws if one of them cannot get the
         * message.
         */
        _byName: addedLater(z.boolean()),
      }),
    ],
    z.number(),
  ),
  /** Deletes a message of the caller that nobody has read yet. */
  removeMessage: method('team', [idOf('Messages'), conversationId], done),
  /** Marks a conversation as read. Arguments: the partner's id, the caller's id, the conversation. */
  readMessage: method('signedIn', [partner, partner, conversationId], done),
  /** Marks a conversation as unread. Arguments: the caller's id, the partner's id, the conversation. */
  markUnreadMessage: method('team', [partner, partner, conversationId], done),
}

export const publications = {
  /**
   * For clients: their own conversations. For team members: the conversations with the clients whom they look after
   * (`assigned`), or with all clients. Unread conversations come first, then the newest, then clients without a
   * conversation. `partners` is the number of all matches. `unread` and `unreadBeyond` are the numbers of unread
   * conversations inside and outside of the requested list. The search does not change these two numbers.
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
  /** The collaborators who look after the signed-in client. */
  singleCollaboratorForClient: publication('client', [], ['Professionals']),
  /** The newest messages between the caller and a partner. */
  messagesWithPartner: publication(
    'signedIn',
    [partner, z.number().int().positive().max(100_000)],
    ['Messages'],
  ),
}
