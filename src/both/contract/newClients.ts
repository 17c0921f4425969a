import { z } from 'zod'
import { LONGEST_REGISTRATION_LINK } from '../accountRules'
import { HEIGHT, MEASURE } from '../bounds'
import { language } from './core'
import { numericText, id, idOf, limited, list, method, moment, text, type Shape } from './define'

const name = text(200)
const email = text(320)
const services = list(text(40), 3)

/** The data of a new client, entered by the client or by a professional. */
export const newClientShape = z.object({
  personalData: z.object({
    name: name.min(1),
    surname: name,
    email,
    birthdate: moment.optional(),
    gender: z.enum(['male', 'female']).optional(),
    notes: text().optional(),
    parQ: list(z.enum(['si', 'no']), 7).optional(),
    originURL: text(LONGEST_REGISTRATION_LINK).optional(),
    services: services.optional(),
  }),
  subscriptionData: z.object({
    collaboratorId: list(idOf('Professionals'), 100).optional(),
    /** The plans that the team offers to the client. The client gets a mail about them. */
    offeredPlans: list(z.object({ plan: idOf('SubscriptionPlans') }), 20).optional(),
  }),
  evolution: z.object({
    height: numericText({ max: HEIGHT.max }).optional(),
    goalText: text().optional(),
    metrics: list(
      z.object({
        name,
        id: text(64),
        unit: text(20),
        updatedAt: moment,
        current: numericText(MEASURE).optional(),
        data: list(z.object({ t: moment, y: text(20).optional() }), 100),
      }),
      100,
    ).optional(),
  }),
  consents: z.object({ terms: z.literal(true), updateDate: moment }).optional(),
  settings: z.object({ language }).optional(),
  tags: list(text(100), 100).optional(),
})
export type NewClient = Shape<typeof newClientShape>

const newGuest = z.object({
  email,
  name,
  surname: name,
  type: z.enum(['client', 'collaborator']),
  /** Invited clients get `tags`, `services` and the trainers in `collaboratorId` when they sign up. */
  tags: list(text(100), 100).optional(),
  services: services.optional(),
  collaboratorId: list(idOf('Professionals'), 100).optional(),
})

export const methods = {
  /**
   * Creates a client. The third argument is the client's email address. The last argument is "client" if clients sign
   * up themselves, and "clientInvitation" if the team adds them.
   */
  createClient: method(
    limited('lookups', 'anyone'),
    [newClientShape, idOf('Professionals'), email, z.enum(['clientInvitation', 'client'])],
    id,
  ),
  /** Returns a signature for tags in a link to the sign-up. Tags without a valid signature are ignored. */
  sealTags: method('addNewClientsCol', [list(text(100), 100)], z.string()),
  /** Invites a client or a collaborator by mail, and returns the path of the sign-up page. */
  addGuest: method(
    limited('lookups', 'team'),
    [z.object({ _guest: newGuest, _logoURL: text(2000).optional(), _subdomain: name.optional() })],
    z.object({ url: z.string() }),
  ),
}
