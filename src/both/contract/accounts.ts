import { z } from 'zod'
import { LONGEST_REGISTRATION_LINK, SHORTEST_PASSWORD } from '../accountRules'
import { language, ROLES } from './core'
import {
  addedLater,
  unknownValue,
  done,
  id,
  idOf,
  limited,
  list,
  method,
  moment,
  publication,
  text,
  upTo,
  type Shape,
} from './define'

const email = text(320)
const name = text(200)
const color = z.string().regex(/^#([\da-f]{3}|[\da-f]{6})$/i)
/** The id of an uploaded picture. Everybody who knows the id may use the picture. */
const fileId = text(64)
const invitationId = text(64)
/** The location of the user, as an external service returns it for the IP address. */
const ipinfo = upTo(10_000, z.record(text(100), unknownValue(10_000)))
const newPassword = z.string().min(SHORTEST_PASSWORD).max(1000)

/** An invitation to sign up. */
export const guestShape = z.looseObject({
  _id: idOf('Guests'),
  type: z.enum(['client', 'collaborator']).optional(),
  email: z.string().optional(),
  name: z.string().optional(),
  surname: z.string().optional(),
  professionalId: z.string().optional(),
  /** Invited clients get `tags`, `services` and the trainers in `collaboratorId` when they sign up. */
  tags: list(z.string(), 100).optional(),
  /** The role of the team member who chose the tags. Missing in older invitations, whose tags the owner chose. */
  tagsBy: z.enum(['professional', 'collaborator']).optional(),
  services: list(z.string(), 3).optional(),
  collaboratorId: list(z.string(), 100).optional(),
  /** The picture that an invited team member has chosen during the sign-up. */
  pictureId: z.string().optional(),
  createdAt: moment.optional(),
  /** The link to the sign-up. Not stored, and only sent while the invited person can still sign up. */
  url: z.string().optional(),
  /** When the invited person signed up. */
  enrolledAt: moment.optional(),
})
export type Guest = Shape<typeof guestShape>
/** Identifies an invitation in the arguments of a call. The server reads the rest from the stored invitation. */
const invitation = z.object({
  _id: invitationId,
  /** A code from the link in the invitation mail. It proves that the user has received the mail. */
  proof: text(100).optional(),
})

const newProfessional = z.object({
  personalData: z.object({
    business: name.optional(),
    name: name.optional(),
    surname: name.optional(),
    email,
    subdomain: name.optional(),
    colorBackground: color,
    colorText: color,
    originURL_tralo: text(LONGEST_REGISTRATION_LINK),
  }),
  subscriptionData: z.object({
    compliance: z.object({ day: z.literal(0), week: z.literal(0), month: z.literal(0) }),
    /** The referral code of the trainer who has recommended the platform. */
    promoCode: text(100).optional(),
  }),
  notifications: z.object({ chat: z.boolean(), tasks: z.boolean() }),
  consents: z.object({ terms: z.literal(true), communications: z.boolean(), updateDate: moment }),
  registerInfo: z.object({ registerType: z.enum(['A', 'B']), registerStage: z.literal(0) }),
})

const newCollaborator = z.object({
  guestId: invitationId,
  personalData: z.object({
    name,
    surname: name,
    email,
    images: z.object({ profileId: fileId.nullable() }),
  }),
  subscriptionData: z.object({
    teamProfessional: idOf('Professionals'),
    status: z.literal('active'),
    compliance: z.object({ day: z.literal(0), week: z.literal(0), month: z.literal(0) }),
  }),
  notifications: z.object({ chat: z.boolean(), tasks: z.boolean() }),
  preferences: z.object({ settings: z.object({ language }) }),
})

const theme = {
  colorBackground: color.optional(),
  colorText: color.optional(),
  headerDegraded: z.boolean().optional(),
}
const phone = { phone: text(40), dialCode: text(8), countryCode: text(2) }

/** The profile of a professional or a collaborator. Missing fields stay unchanged. */
const profileRecord = z.object({
  professionalId: idOf('Professionals'),
  name: name.optional(),
  surname: name.optional(),
  description: text().optional(),
  businessNumber: text(100).optional(),
  /** During the onboarding: the type of business. Later: "presential", "hybrid" or "remote". */
  mode: text(100).optional(),
  birthdate: text(40).optional(),
  phone: phone.phone.optional(),
  dialCode: phone.dialCode.optional(),
  countryCode: phone.countryCode.optional(),
  ipinfo: ipinfo.optional(),
  images: z.object({}).optional(),
  ...theme,
})

const storedText = text().nullish()
/** The profile as it was when the user opened the settings. Needed to merge changes by other users. */
const startOfProfile = z.object({
  name: storedText,
  surname: storedText,
  description: storedText,
  mode: storedText,
  birthdate: storedText,
  phone: storedText,
  dialCode: storedText,
  countryCode: storedText,
})

const stageHeavy = <S extends z.ZodRawShape>(fields: S) => z.object({ _id: idOf('Professionals'), ...fields })

export const methods = {
  /**
   * Despite its name, removes nothing. Throws if the account cannot change to this email address. Returns the present
   * email address.
   */
  removeEmail: method(limited('lookups', 'signedIn'), [email], z.array(z.object({ address: z.string() }))),
  /**
   * Mails a link that confirms an email address. A new address replaces the present one when the user opens the link.
   */
  addEmailClient: method(limited('lookups', 'client'), [email], done),
  updateUserLanguage: method('signedIn', [language], done),
  /**
   * Sets the email address and the password for a new account. The next call on this connection, such as
   * `createProfessional`, creates the account.
   */
  userSignup: method(limited('lookups', 'anyone'), [email, newPassword], done),
  /**
   * Returns whether the address is free for a new account. If a trainer calls: whether a person with this address can
   * be invited.
   */
  checkValidEmail: method(limited('lookups', 'anyone'), [z.object({ email })], z.boolean()),
  saveEmailRegister: method(limited('formSteps', 'anyone'), [z.object({ email })], done),
  /** Returns whether this is the referral code of a trainer. */
  checkRegisterPromoCode: method(limited('guessable', 'anyone'), [text(100)], z.boolean()),
  /** Checks the name of a business. Throws if it is taken, or cannot be part of a web address. */
  checkSubdomain: method(limited('lookups', 'anyone'), [name], z.literal(true)),
  /** Creates the account of a trainer, with some example clients. */
  createProfessional: method(
    limited('lookups', 'anyone'),
    [newProfessional, email, z.literal('professional'), language],
    id,
  ),
  /** Creates the account of an invited collaborator, and notifies the owner of the team. */
  createCollaborator: method(
    limited('lookups', 'anyone'),
    [newCollaborator, invitation, email, z.literal('collaborator')],
    done,
  ),

  /** Mails a link to choose a new password. The response does not reveal whether the address has an account. */
  sendResetPwdEmail: method(limited('lookups', 'anyone'), [email], done),
  /**
   * Confirms the email address for which a link was mailed. Arguments: the token of the link, and the password if the
   * user has typed it. The user must send the password, or be signed in to the account with this address. Otherwise,
   * `isConfirmed` is false, and `wayIn` may contain the path of a page to choose a new password.
   */
  confirmEmail: method(
    limited('pageLoads', 'anyone'),
    [text(200), text(1000).optional()],
    z.object({ email, roles: z.array(z.enum(ROLES)), isConfirmed: z.boolean(), wayIn: text().optional() }),
  ),
  /**
   * Returns the email address of the account for which a link for a new password was mailed. Argument: the link's
   * token.
   */
  passwordResetAccount: method(limited('pageLoads', 'anyone'), [text(100)], z.object({ email })),
  /**
   * Changes the password with the token of a mailed link, and signs out all devices. Returns the roles of the account.
   */
  resetPassword: method(
    limited('pageLoads', 'anyone'),
    [text(100), newPassword],
    z.object({ roles: z.array(z.enum(ROLES)) }),
  ),

  updateProfStage1: method('team', [profileRecord], done),
  updateProfStage2: method('team', [idOf('Professionals'), fileId.optional()], done),
  updateProfStage3: method(
    'team',
    [
      z.object({
        _professionalInfo: z.object({
          professionalId: idOf('Professionals'),
          logoPhoto: fileId.optional(),
          ...theme,
        }),
        /** True during the onboarding. */
        register: z.boolean(),
      }),
    ],
    done,
  ),
  /**
   * Saves the profile. Arguments: the fields, the id of a new photo, the id of a new logo, whether this call ends the
   * onboarding, and the profile as it was when the user began to edit it.
   */
  updateProfessionalProfile: method(
    'team',
    [
      profileRecord,
      fileId.or(z.literal(false)).optional(),
      fileId.or(z.literal(false)).optional(),
      z.boolean(),
      addedLater(startOfProfile),
    ],
    done,
  ),

  updateProfStage1Heavy: method(
    'owner',
    [
      z.object({
        professional: stageHeavy({ subdomain: name, ipinfo: ipinfo.optional() }),
        profilePhoto: fileId.optional(),
      }),
    ],
    done,
  ),
  updateProfStage2Heavy: method(
    'owner',
    [z.object({ professional: stageHeavy({ ...phone, birthdate: text(40) }) })],
    done,
  ),
  updateProfStage3Heavy: method('owner', [z.object({ professional: stageHeavy({ mode: text(100) }) })], done),
  updateProfStage4Heavy: method(
    'owner',
    [z.object({ professional: stageHeavy({ businessNumber: text(100) }) })],
    done,
  ),
}

export const publications = {
  /** An invitation to join a team. Not sent if the invitation can no longer be used. */
  guestExposed: publication(limited('pageLoads', 'anyone'), [invitationId], ['Guests']),
  /** The professional who has sent an invitation, and the logo of the business. */
  profesionalExposedForGuest: publication(
    limited('pageLoads', 'anyone'),
    [invitationId],
    ['Professionals', 'Images'],
  ),
}
