import { z } from 'zod'
import { automationShape } from './automations'
import { messageShape } from './chat'
import { done, id, method, publication, text, type Shape } from './define'

const name = text(200)

/** What is absent stays as it was. */
const clientInfo = z.object({
  _id: id,
  name: name.min(1).optional(),
  surname: name.optional(),
  /** Empty when it was cleared. */
  birthdate: z.iso.date().or(z.literal('')).optional(),
  notes: text().optional(),
  phone: text(40).optional(),
  gender: text(20).optional(),
  height: text(20).optional(),
  mode: z.enum(['remote', 'presential', 'hybrid']).optional(),
  /** As typed; an empty text changes nothing. */
  numLimitChat: text(20).optional(),
  /** The day on which the client is archived. */
  archivedAt: z.date().optional(),
})
export type ClientInfo = Shape<typeof clientInfo>
const tags = z.array(text(100))
const services = z.array(text(40)).max(3)

/** What the changed fields held before, in the same terms. */
const clientProfile = clientInfo.omit({ _id: true, numLimitChat: true }).extend({
  name: name.optional(),
  mode: text(20).optional(),
  tags: tags.optional(),
  services: services.optional(),
})
export type ClientProfile = Shape<typeof clientProfile>

export const noteShape = z.looseObject({
  _id: id,
  clientId: id,
  note: z.string(),
  /** The author's professional id. */
  owner: id,
  createdAt: z.date(),
  updatedAt: z.date(),
})
export type Note = Shape<typeof noteShape>

export const formShape = z.looseObject({
  _id: id,
  name: z.string(),
  questions: z.array(z.looseObject({ question: z.string() })),
  /** Sent to new clients without anybody's doing. */
  automatic: z.boolean().optional(),
  owner: id,
  ownerName: z.string().optional(),
  createdAt: z.date().optional(),
})
export type Form = Shape<typeof formShape>

export const addonShape = z.looseObject({
  _id: id,
  professionalId: id,
  name: z.string(),
  /** As typed. */
  price: z.union([z.string(), z.number()]),
  currency: z.string(),
  /** Else it is sold to those only to whom it is offered. */
  visibleAllClients: z.boolean().optional(),
  automations: z.array(automationShape).optional(),
  removed: z.boolean().optional(),
})
export type Addon = Shape<typeof addonShape>

const stored = z.object({ _id: id })
const limit = z.int().min(-1)
const chatLimits = z.object({ numLimitChat: z.number(), msgPendingSend: z.number() })

export const methods = {
  /** The second place is for the picture of clients who change their own profile. */
  updateClientAccount: method(
    'editUserInfo',
    [clientInfo, z.literal(false), tags.optional(), services.optional(), clientProfile.optional()],
    done,
  ),
  /** Keeps a client whose archiving is planned. */
  removeArchiveClient: method('editUserInfo', [z.object({ clientId: id })], done),
  /** Mails the client a link into the app. */
  sendMailInvitation: method('team', [z.object({ _clientInfo: stored, sendPassword: z.boolean() })], done),

  /** The client, the messages for each month, and those that are left; -1 stands for no limit. */
  updateConfigChatClient: method('editUserInfo', [id, limit, limit, chatLimits.optional()], done),
  /** The team member and the client. */
  deassignPt: method('team', [id, id], done),
  /** Takes out who has left the team. */
  updateCollaboratorIdByClient: method('team', [id], done),
  /** The newest messages between a team member and a client, the oldest of them first. */
  getChatsByCol: method('team', [id, id, z.int().min(1).max(150)], z.array(messageShape)),
  sendInitialForm: method('addForms', [id, stored], done),

  offerPrivateAddonToClient: method('owner', [id, id], done),
  removeOfferedAddon: method('owner', [id, id], done),
  clearUnreadPurchases: method('owner', [id], done),

  addNote: method('team', [z.object({ note: text().min(1), client: id })], done),
  /** The last is what the note said before. */
  editNote: method('team', [text().min(1), id, text().optional()], done),
  removeNote: method('team', [id], done),
}

export const publications = {
  allActiveAddonsForProfessional: publication('team', [], ['Addons']),
  allForms: publication('team', [], ['Forms']),
  /** Of all clients that the caller looks after, or of one. */
  allNotes: publication('team', [id.optional()], ['Notes']),
}
