import { z } from 'zod'
import { LONGEST_NICKNAME } from '../accountRules'
import { HEIGHT } from '../bounds'
import { messageShape } from './chat'
import { language } from './core'
import {
  addedLater,
  day,
  done,
  numericText,
  id,
  idOf,
  list,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'

const name = text(200)
const clientId = idOf('Clients')
const memberId = idOf('Professionals')

/** The personal data of a client. Missing fields stay unchanged. */
const clientInfo = z.object({
  _id: clientId,
  name: name.min(1).optional(),
  surname: name.optional(),
  /** The name that other clients see in lists of participants. */
  nickName: text(LONGEST_NICKNAME).optional(),
  /** An empty text deletes the date. */
  birthdate: day.or(z.literal('')).optional(),
  notes: text().optional(),
  phone: text(40).optional(),
  gender: text(20).optional(),
  height: numericText(HEIGHT).optional(),
  mode: z.enum(['remote', 'presential', 'hybrid']).optional(),
  /** How many messages the client may send in a month, as typed. An empty text changes nothing. */
  numLimitChat: text(20).optional(),
  /** When the client will be archived. */
  archivedAt: moment.optional(),
  language: language.optional(),
  /**
   * Only the owner of the team can change the email address, and only if the client cannot sign in with the present
   * address.
   */
  email: text(320).optional(),
})
export type ClientInfo = Shape<typeof clientInfo>
const tags = list(text(100), 100)
const services = list(text(40), 3)

/** The client's data as they were when the user began to edit. Only needed for the changed fields. */
const clientProfile = clientInfo.omit({ _id: true, numLimitChat: true, language: true }).extend({
  name: name.optional(),
  mode: text(20).optional(),
  height: text(20).optional(),
  tags: tags.optional(),
  services: services.optional(),
})
export type ClientProfile = Shape<typeof clientProfile>

export const noteShape = z.looseObject({
  _id: idOf('Notes'),
  clientId: id,
  note: z.string(),
  /** The professional id of the author. */
  owner: id,
  createdAt: moment,
  updatedAt: moment,
})
export type Note = Shape<typeof noteShape>

const limit = z.int().min(-1).max(1_000_000)
const chatLimits = z.object({ numLimitChat: z.number(), msgPendingSend: z.number() })

export const methods = {
  /** Changes the personal data of a client. The second argument is a new picture, which only the client can send. */
  updateClientAccount: method(
    ['client', 'editUserInfo'],
    [
      clientInfo,
      z.union([z.literal(false), idOf('Images')]).nullish(),
      tags.optional(),
      services.optional(),
      addedLater(clientProfile),
    ],
    done,
  ),
  /** Cancels the planned archiving of a client. */
  removeArchiveClient: method('editUserInfo', [z.object({ clientId })], done),
  /** Mails the client a link into the app. */
  sendMailInvitation: method(
    'team',
    [z.object({ _clientInfo: z.object({ _id: clientId }), sendPassword: z.boolean() })],
    done,
  ),

  /**
   * Changes how many messages a client may send. Arguments: the client, the limit for a month, the messages left in
   * this month, and both numbers before the edit. -1: no limit.
   */
  updateConfigChatClient: method('editUserInfo', [clientId, limit, limit, addedLater(chatLimits)], done),
  /** Ends the assignment of a client to a team member. */
  deassignPt: method('editUserInfo', [memberId, clientId], done),
  /** Ends the client's assignments to collaborators who have left the team. */
  updateCollaboratorIdByClient: method('team', [clientId], done),
  /** Returns the newest messages between a team member and a client, sorted from old to new. */
  getChatsByCol: method('team', [memberId, clientId, z.int().min(1).max(150)], z.array(messageShape)),

  offerPrivateAddonToClient: method('owner', [clientId, idOf('Addons')], done),
  removeOfferedAddon: method('owner', [clientId, idOf('Addons')], done),
  clearUnreadPurchases: method('owner', [clientId], done),

  addNote: method('team', [z.object({ note: text().min(1), client: clientId })], done),
  /** The last argument is the text before the edit. */
  editNote: method('team', [text().min(1), idOf('Notes'), addedLater(text())], done),
  removeNote: method('team', [idOf('Notes')], done),
}

export const publications = {
  /** The notes about one client, or about all clients whom the caller looks after. */
  allNotes: publication('team', [clientId.optional()], ['Notes']),
}
