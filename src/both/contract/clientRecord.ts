import { z } from 'zod'
import { LONGEST_NICKNAME } from '../accountRules'
import { HEIGHT } from '../bounds'
import { messageShape } from './chat'
import { language } from './core'
import {
  added,
  day,
  done,
  figure,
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

/** What is absent stays as it was. */
const clientInfo = z.object({
  _id: clientId,
  name: name.min(1).optional(),
  surname: name.optional(),
  /** How other clients see the name, in lists of participants. */
  nickName: text(LONGEST_NICKNAME).optional(),
  /** Empty when it was cleared. */
  birthdate: day.or(z.literal('')).optional(),
  notes: text().optional(),
  phone: text(40).optional(),
  gender: text(20).optional(),
  height: figure(HEIGHT).optional(),
  mode: z.enum(['remote', 'presential', 'hybrid']).optional(),
  /** As typed; an empty text changes nothing. */
  numLimitChat: text(20).optional(),
  /** The day on which the client is archived. */
  archivedAt: moment.optional(),
  language: language.optional(),
  /** From the owner, for a client who has not come in by the own one: whoever has changes it alone. */
  email: text(320).optional(),
})
export type ClientInfo = Shape<typeof clientInfo>
const tags = list(text(100), 100)
const services = list(text(40), 3)

/** What the changed fields held before, in the same terms. */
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
  /** The author's professional id. */
  owner: id,
  createdAt: moment,
  updatedAt: moment,
})
export type Note = Shape<typeof noteShape>

const limit = z.int().min(-1).max(1_000_000)
const chatLimits = z.object({ numLimitChat: z.number(), msgPendingSend: z.number() })

export const methods = {
  /** The second place is for the new picture of clients who change their own profile. */
  updateClientAccount: method(
    ['client', 'editUserInfo'],
    [
      clientInfo,
      z.union([z.literal(false), idOf('Images')]).nullish(),
      tags.optional(),
      services.optional(),
      added(clientProfile),
    ],
    done,
  ),
  /** Keeps a client whose archiving is planned. */
  removeArchiveClient: method('editUserInfo', [z.object({ clientId })], done),
  /** Mails the client a link into the app. */
  sendMailInvitation: method(
    'team',
    [z.object({ _clientInfo: z.object({ _id: clientId }), sendPassword: z.boolean() })],
    done,
  ),

  /** The messages for each month, and those that are left; -1 stands for no limit. */
  updateConfigChatClient: method('editUserInfo', [clientId, limit, limit, added(chatLimits)], done),
  deassignPt: method('editUserInfo', [memberId, clientId], done),
  /** Takes out who has left the team. */
  updateCollaboratorIdByClient: method('team', [clientId], done),
  /** The newest messages between a team member and a client, the oldest of them first. */
  getChatsByCol: method('team', [memberId, clientId, z.int().min(1).max(150)], z.array(messageShape)),

  offerPrivateAddonToClient: method('owner', [clientId, idOf('Addons')], done),
  removeOfferedAddon: method('owner', [clientId, idOf('Addons')], done),
  clearUnreadPurchases: method('owner', [clientId], done),

  addNote: method('team', [z.object({ note: text().min(1), client: clientId })], done),
  /** The last is what the note said before. */
  editNote: method('team', [text().min(1), idOf('Notes'), added(text())], done),
  removeNote: method('team', [idOf('Notes')], done),
}

export const publications = {
  /** Of all clients that the caller looks after, or of one. */
  allNotes: publication('team', [clientId.optional()], ['Notes']),
}
