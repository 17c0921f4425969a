import { z } from 'zod'
import { language } from './core'
import { added, done, id, idOf, limited, method, publication, text } from './define'
import { newClientShape } from './newClients'

const email = text(320)
const name = text(200)

/** How far somebody has come who has not finished: the step reached, "underpayment", or "limit_vacancies". */
export const LEAD_STAGES = [
  'email',
  'gender',
  'goal',
  'birthday',
  'weight',
  'height',
  'PAR-Q',
  'underpayment',
  'limit_vacancies',
] as const
export type LeadStage = (typeof LEAD_STAGES)[number]

// Whoever has the link of a professional may sign up there, and reads what the link names.
export const methods = {
  /** True for an address without an account, and for a client of this professional whose invitation waits. */
  checkEmailNotExist: method(
    limited('asking', 'anyone'),
    [z.object({ email, professionalId: added(id), proof: text(100).optional() })],
    z.boolean(),
  ),
  /**
   * The same for a trainer, who may come by the invitation of a team. Whoever reads a taken address, and has never opened
   * that account, gets a link by which it is free.
   */
  mayRegister: method(
    limited('asking', 'anyone'),
    [z.object({ email, proof: text(100).optional(), invitation: text(64).optional(), language })],
    z.boolean(),
  ),
  /** Whether the professional takes another client; a client has a place already. */
  checkVacancies: method(limited('asking', 'anyone'), [id], z.boolean()),
  /**
   * Mails the way into the app to a client whose invitation waits, and tells whether there is one. The plan or the
   * add-on that the client has come for waits behind it.
   */
  inviteAgain: method(
    limited('asking', 'anyone'),
    [
      z.object({
        email,
        professionalId: id,
        product: id.optional(),
        addon: id.optional(),
        proof: text(100).optional(),
        /** The link by which somebody has come, and the tags in it: the one in the mail brings the same. */
        originURL: added(newClientShape.shape.personalData.shape.originURL),
        tags: added(newClientShape.shape.tags),
      }),
    ],
    z.boolean(),
  ),
  /** The professional's tag for clients, when there is one of that name. */
  getTagsByName: method(
    limited('asking', 'anyone'),
    [z.object({ _tagName: text(100), _type: z.literal('client'), _profId: id })],
    z.object({ _id: id, name }).optional(),
  ),
  /** One person is one lead, which moves on and goes once the client exists. */
  saveLead: method(
    limited('noting', 'anyone'),
    [
      z.object({
        _email: email,
        _name: name,
        _surname: name,
        _profId: id,
        /** The plan or add-on. */
        _product: z.object({ _id: id }).optional(),
        _typeLead: z.enum(LEAD_STAGES),
        _idLead: text(64),
      }),
    ],
    done,
  ),
  /** Adds what an invited client has answered to what was known, and ends the invitation. */
  updateClientSignup: method(
    'client',
    [idOf('Clients'), newClientShape, idOf('Professionals'), email, z.literal('client')],
    done,
  ),
}

export const publications = {
  subscriptionPlansById: publication(limited('opening', 'anyone'), [id], ['SubscriptionPlans']),
  addonById: publication(limited('opening', 'anyone'), [id], ['Addons']),
}
