import { subdomainOf } from '@/both/accountRules'
import { campaignOf } from '@/both/campaign'
import { signatureOfLink } from '@/both/checkoutLink'
import type { Guest } from '@/both/contract/accounts'
import type { Professional, Role, User } from '@/both/contract/core'
import { randomId } from '@/both/ids'
import { EMPTY_LANDING } from '@/both/landing'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { OF_PROFESSIONALS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { writeDemoClients } from './exampleClients'
import { sendIfRoom } from '../../mails/outbox'
import { settings } from '../../settings'
import { db } from '../../store/store'
import { announceCollaborator, greetCollaborator } from './accountMails'
import { createAccount, isFreeEmail, normalEmail } from './accounts'
import { confirmAddress, mailConfirmation } from './emailConfirmation'
import { firstQuestions } from './firstQuestions'
import { canBeInvited, checkWantedEmail, takeEmail } from './emailOwnership'
import { TIME_TO_ACCEPT } from './newPassword'
import { hashPassword, type PasswordHash } from './passwords'
import { isNewStart, isProof } from './proofs'

export const methods = defineMethods({
  async userSignup({ connection }, email, password) {
    checkWantedEmail(email)
    const signUp = { email: normalEmail(email), hash: await hashPassword(password, connection.network) }
    return () => void signUps.set(connection, signUp)
  },
  checkValidEmail: (caller, { email }) => (caller.professional ? canBeInvited(email) : isFreeEmail(email)),
  saveEmailRegister(_caller, { email }) {
    db.EmailRegister.insert({ email: normalEmail(email), createdAt: now() })
  },
  checkRegisterPromoCode: (_caller, code) =>
    db.Professionals.count({ 'personalData.referralCode': code.toUpperCase() }) > 0,
  checkSubdomain(caller, business) {
    freeSubdomain(business, caller.professional?._id)
    return true
  },
  createProfessional(caller, info, email, role, language) {
    const { business, subdomain, name } = info.personalData
    const personalData = {
      ...info.personalData,
      email: normalEmail(email),
      subdomain: subdomain && freeSubdomain(subdomain),
      referralCode: newReferralCode(business ?? name ?? ''),
    }
    const proof = signatureOfLink('proof', info.personalData.originURL_tralo)
    const userId = openAccount(caller, email, role, { language }, proof)
    mailFirstConfirmation(userId)
    const _id = db.Professionals.insert({
      ...info,
      userId,
      createdAt: now(),
      // Sets no mark for unread messages: there are no messages yet, so the user could not clear the mark.
      notifications: { ...info.notifications, chat: false },
      personalData,
      subscriptionData: {
        ...info.subscriptionData,
        promoCode: info.subscriptionData.promoCode?.toUpperCase(),
        utmSources: campaignOf(personalData.originURL_tralo),
      },
      consents: { ...info.consents, updateDate: now() },
      preferences: {
        settings: { language },
        payments: { currency: settings.currencies[0]?.name },
        signUpQuestions: firstQuestions(language),
      },
      landingInfo: EMPTY_LANDING,
    })
    writeDemoClients(_id, language)
    return _id
  },
  createCollaborator(caller, info, { _id: guestId, proof = '' }, email, role) {
    const guest = openInvitation(guestId)
    const { language } = info.preferences.settings
    const { profileId } = info.personalData.images
    const userId = openAccount(caller, email, role, { language }, proof)
    mailFirstConfirmation(userId)
    const _id = db.Professionals.insert({
      ...info,
      guestId,
      userId,
      createdAt: now(),
      personalData: {
        ...info.personalData,
        email: normalEmail(email),
        images: profileId ? { profileId } : {},
      },
      subscriptionData: { ...info.subscriptionData, teamProfessional: guest.professionalId },
    })
    db.Guests.change(guestId, used => Object.assign(used, { enrolledAt: now() }))
    closeInvitations(guest.professionalId, normalEmail(email))
    collaboratorEnrollmentEmails(db.Professionals.findOne(_id)!, guest.professionalId)
  },
})

/**
 * Closes the invitations for this email after a person has joined the business, and deletes unfinished sign-ups with
 * this email. If `isReader` is false, the person may be a stranger. The invitations then keep their tags and services
 * for the real owner of the email.
 */
export function closeInvitations(professionalId: string, email: string, isReader = true) {
  for (const { _id } of db.Guests.find({ type: 'client', professionalId, email }))
    db.Guests.change(_id, guest => {
      guest.enrolledAt ??= now()
      if (isReader) Object.assign(guest, { tags: [], services: [] })
    })
  for (const { _id } of db.Leads.find({ professionalId, email })) db.Leads.remove(_id)
}

/**
 * Mails the link that confirms the email. If too many mails were sent already, this mail is left out: the sign-up is
 * valid anyway, and the user can ask for the mail again.
 */
function mailFirstConfirmation(userId: string) {
  const user = db.Users.findOne(userId)!
  if (user.unconfirmed) sendIfRoom(() => mailConfirmation(user))
}

function collaboratorEnrollmentEmails(member: Professional, ownerId: string) {
  const owner = db.Professionals.findOne(ownerId)
  if (!owner) return
  greetCollaborator(member, owner)
  announceCollaborator(member, owner)
}

export const publications = definePublications({
  guestExposed: (_caller, guestId) => ({ Guests: db.Guests.find(openTeamInvitation(guestId)) }),
  profesionalExposedForGuest(_caller, guestId) {
    const [guest] = db.Guests.find(openTeamInvitation(guestId))
    if (!guest?.professionalId) return {}
    const professional = db.Professionals.find(guest.professionalId, OF_PROFESSIONALS.forInvited)
    const logoId = professional[0]?.personalData?.images?.logoId
    return { Professionals: professional, Images: logoId ? db.Images.find(logoId) : [] }
  },
})

/**
 * The email and password of each sign-up, by connection. `openAccount` stores the account later, together with the
 * document of the client or trainer.
 */
const signUps = new WeakMap<object, { email: string; hash: PasswordHash }>()

type NewAccount = [email: string, hash: PasswordHash | undefined, role: Role, profile: User['profile']]

/** Creates an account. `proof` comes from a mailed link: if it is valid, the email is confirmed at once. */
export function signUpWith(proof: string, ...account: NewAccount) {
  const email = normalEmail(account[0])
  if (isNewStart(proof, email)) takeEmail(email)
  const userId = createAccount(...account)
  return isProof(proof, email) ? confirmAddress(userId) : userId
}

/**
 * Creates the account for which `userSignup` was called on this connection. Call it inside the transaction that writes
 * the document of the client or trainer.
 */
export function openAccount(
  { connection }: Caller,
  email: string,
  role: Role,
  profile: User['profile'],
  proof: string,
) {
  const signUp = signUps.get(connection)
  if (signUp?.email !== normalEmail(email)) return refuse('signUpFirst')
  return signUpWith(proof, email, signUp.hash, role, profile)
}

const SUBDOMAIN = /^[a-z\d]{2,}$/
const RESERVED = ['www', 'localhost', settings.subdomain]

/** Returns the subdomain for the name of a business. Refuses names that are invalid or taken. */
export function freeSubdomain(business: string, ownId?: string) {
  const subdomain = subdomainOf(business)
  if (!SUBDOMAIN.test(subdomain)) return refuse('badSubdomain')
  const owner = db.Professionals.findOne({ 'personalData.subdomain': subdomain })
  if (RESERVED.includes(subdomain) || (owner && owner._id !== ownId)) return refuse('subdomainTaken')
  return subdomain
}

/** Returns a code for links by which this owner recommends the platform to other trainers. */
const newReferralCode = (name: string) =>
  `${name.replace(/[^a-z]/gi, '').slice(0, 8)}${randomId().slice(0, 5)}`.toUpperCase()

/**
 * Selects an invitation into a team, if it is still valid. Everybody who has the link can use the invitation, so it
 * ends after one use or two weeks.
 */
export const openTeamInvitation = (guestId: string) => ({
  _id: guestId,
  type: 'collaborator',
  enrolledAt: null,
  createdAt: { $gt: new Date(now().getTime() - TIME_TO_ACCEPT) },
})

const openInvitation = (guestId: string): Guest & { professionalId: string } => {
  const guest = db.Guests.findOne(openTeamInvitation(guestId))
  if (!guest?.professionalId) return refuse('invitationUsed')
  return { ...guest, professionalId: guest.professionalId }
}
