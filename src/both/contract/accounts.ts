import { z } from 'zod'
import { LONGEST_REGISTRATION_LINK, SHORTEST_PASSWORD } from '../accountRules'
import { language, ROLES } from './core'
import {
  added,
  anything,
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
/** Whoever knows one of these may use it. */
const fileId = text(64)
const invitationId = text(64)
/** The answer of the service that looks up where a device is. */
const ipinfo = upTo(10_000, z.record(text(100), anything(10_000)))
const newPassword = z.string().min(SHORTEST_PASSWORD).max(1000)

/** An invitation to sign up. */
export const guestShape = z.looseObject({
  _id: idOf('Guests'),
  type: z.enum(['client', 'collaborator']).optional(),
  email: z.string().optional(),
  name: z.string().optional(),
  surname: z.string().optional(),
  professionalId: z.string().optional(),
  /** What somebody who is invited as a client will have. */
  tags: list(z.string(), 100).optional(),
  /** As whom the tags were chosen; the owner has settled those of older ones. */
  tagsBy: z.enum(['professional', 'collaborator']).optional(),
  services: list(z.string(), 3).optional(),
  collaboratorId: list(z.string(), 100).optional(),
  /** The picture that an invited team member has chosen for the sign-up. */
  pictureId: z.string().optional(),
  createdAt: moment.optional(),
  /** Where the person signs up: told as long as that can be done, and not stored. */
  url: z.string().optional(),
  /** When the invitation was taken up. */
  enrolledAt: moment.optional(),
  /** When the team and its new member were told. */
})
export type Guest = Shape<typeof guestShape>
/** What else the page knows of it counts as it is stored. */
const invitation = z.object({
  _id: invitationId,
  /** That its link was read in the mail to whom it invites. */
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
    /** The code of whoever has recommended the platform. */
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

/** What a professional or collaborator tells of themselves; what is absent stays as it was. */
const profileRecord = z.object({
  professionalId: idOf('Professionals'),
  name: name.optional(),
  surname: name.optional(),
  description: text().optional(),
  businessNumber: text(100).optional(),
  /** During the onboarding the kind of business, later the work mode. */
  mode: text(100).optional(),
  birthdate: text(40).optional(),
  phone: phone.phone.optional(),
  dialCode: phone.dialCode.optional(),
  countryCode: phone.countryCode.optional(),
  ipinfo: ipinfo.optional(),
  images: z.object({}).optional(),
  ...theme,
})

const told = text().nullish()
/** The same as it was stored when the settings were opened. */
const startOfProfile = z.object({
  name: told,
  surname: told,
  description: told,
  mode: told,
  birthdate: told,
  phone: told,
  dialCode: told,
  countryCode: told,
})

const stageHeavy = <S extends z.ZodRawShape>(fields: S) => z.object({ _id: idOf('Professionals'), ...fields })

export const methods = {
  /** Whether this may become the address for signing in; gives those that the account has now. */
  removeEmail: method(limited('asking', 'signedIn'), [email], z.array(z.object({ address: z.string() }))),
  /** Mails a link that puts the address in the place of the one before; for the same one, a link that confirms it. */
  addEmailClient: method(limited('asking', 'client'), [email], done),
  updateUserLanguage: method('signedIn', [language], done),
  /** Reserves nothing yet: the account begins with its owner's document, created next on this connection. */
  userSignup: method(limited('asking', 'anyone'), [email, newPassword], done),
  /** True when nobody has an account with this address; for a trainer, when somebody can be invited there. */
  checkValidEmail: method(limited('asking', 'anyone'), [z.object({ email })], z.boolean()),
  saveEmailRegister: method(limited('noting', 'anyone'), [z.object({ email })], done),
  /** Whether somebody recommends the platform with this code. */
  checkRegisterPromoCode: method(limited('trying', 'anyone'), [text(100)], z.boolean()),
  /** Refuses a name that is taken or cannot be part of an address. */
  checkSubdomain: method(limited('asking', 'anyone'), [name], z.literal(true)),
  /** With example clients, to try things with. */
  createProfessional: method(
    limited('asking', 'anyone'),
    [newProfessional, email, z.literal('professional'), language],
    id,
  ),
  /** The team's owner is told, too. */
  createCollaborator: method(
    limited('asking', 'anyone'),
    [newCollaborator, invitation, email, z.literal('collaborator')],
    done,
  ),

  /** Answers the same whether or not the address has an account. */
  sendResetPwdEmail: method(limited('asking', 'anyone'), [email], done),
  /**
   * Somebody has opened the link that was sent to an address. It counts for whoever is signed in there, or types the
   * password; whoever can't, of an account that is not confirmed yet, chooses a new one at the path that this gives.
   */
  confirmEmail: method(
    limited('opening', 'anyone'),
    [text(200), text(1000).optional()],
    z.object({ email, roles: z.array(z.enum(ROLES)), isConfirmed: z.boolean(), wayIn: text().optional() }),
  ),
  /** Whose password the link of a mail changes. */
  passwordResetAccount: method(limited('opening', 'anyone'), [text(100)], z.object({ email })),
  /** Ends all sign-ins of the account, and tells its roles. */
  resetPassword: method(
    limited('opening', 'anyone'),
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
        /** Whether the onboarding saves it. */
        register: z.boolean(),
      }),
    ],
    done,
  ),
  /**
   * Photo and logo when they have changed, and whether this ends the onboarding, which has saved the rest by itself
   * and needs no start.
   */
  updateProfessionalProfile: method(
    'team',
    [
      profileRecord,
      fileId.or(z.literal(false)).optional(),
      fileId.or(z.literal(false)).optional(),
      z.boolean(),
      added(startOfProfile),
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
  /** An invitation that nobody has taken up yet. */
  guestExposed: publication(limited('opening', 'anyone'), [invitationId], ['Guests']),
  /** Who invites, with the logo. */
  profesionalExposedForGuest: publication(
    limited('opening', 'anyone'),
    [invitationId],
    ['Professionals', 'Images'],
  ),
}
