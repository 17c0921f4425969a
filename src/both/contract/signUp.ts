import { z } from 'zod'
import { language } from './core'
import { addedLater, done, id, idOf, limited, method, publication, text } from './define'
import { newClientShape } from './newClients'

const email = text(320)
const name = text(200)

/** The last step of an unfinished sign-up. "limit_vacancies": the professional takes no more clients. */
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

// Everybody who has the sign-up link of a professional may sign up, and read the plan or add-on that the link names.
export const methods = {
  /**
   * Returns whether a client can sign up with this email address: no account has the address, or the professional has
   * invited this client.
   */
  checkEmailNotExist: method(
    limited('lookups', 'anyone'),
    [z.object({ email, professionalId: addedLater(id), proof: text(100).optional() })],
    z.boolean(),
  ),
  /**
   * Returns whether a trainer can sign up with this email address. If an unconfirmed account has the address, returns
   * false, and mails a link with which the sign-up is possible.
   */
  mayRegister: method(
    limited('lookups', 'anyone'),
    [z.object({ email, proof: text(100).optional(), invitation: text(64).optional(), language })],
    z.boolean(),
  ),
  /**
   * Returns whether the professional accepts another client. Always true if a client of the professional is signed in.
   */
  checkVacancies: method(limited('lookups', 'anyone'), [id], z.boolean()),
  /**
   * Mails a new link to a person who has not accepted the professional's invitation yet. The link leads to the plan or
   * add-on that the person wanted to buy. Returns whether there is such an invitation.
   */
  inviteAgain: method(
    limited('lookups', 'anyone'),
    [
      z.object({
        email,
        professionalId: id,
        product: id.optional(),
        addon: id.optional(),
        proof: text(100).optional(),
        /**
         * The address of the sign-up page that the person has opened, and its tags. The mailed link has the same tags.
         */
        originURL: addedLater(newClientShape.shape.personalData.shape.originURL),
        tags: addedLater(newClientShape.shape.tags),
      }),
    ],
    z.boolean(),
  ),
  /** Returns the professional's tag with this name, if there is one. */
  getTagsByName: method(
    limited('lookups', 'anyone'),
    [z.object({ _tagName: text(100), _type: z.literal('client'), _profId: id })],
    z.object({ _id: id, name }).optional(),
  ),
  /** Creates or updates a lead: a person who has begun to sign up. Leads are deleted when the sign-up is complete. */
  saveLead: method(
    limited('formSteps', 'anyone'),
    [
      z.object({
        _email: email,
        _name: name,
        _surname: name,
        _profId: id,
        /** The plan or the add-on. */
        _product: z.object({ _id: id }).optional(),
        _typeLead: z.enum(LEAD_STAGES),
        _idLead: text(64),
      }),
    ],
    done,
  ),
  /** Adds the answers of an invited client to the stored data, and ends the invitation. */
  updateClientSignup: method(
    'client',
    [idOf('Clients'), newClientShape, idOf('Professionals'), email, z.literal('client')],
    done,
  ),
}

export const publications = {
  subscriptionPlansById: publication(limited('pageLoads', 'anyone'), [id], ['SubscriptionPlans']),
  addonById: publication(limited('pageLoads', 'anyone'), [id], ['Addons']),
}
