import type { Guest } from '@/both/contract/accounts'
import type { Professional, User } from '@/both/contract/core'
import { fixCapitals, businessName, fullName, languageOf } from '@/both/people'
import {
  inBrandOf,
  letter,
  sendLetter,
  sendPasswordMail,
  sendAccessMail,
  writeToOwner,
} from '../../mails/letter'
import { isUnverifiedAccount, recipientOfAccount } from '../../mails/recipients'
import { lostEmailWarning } from './emailOwnership'

/**
 * Returns the language and the sender of a mail to this user. Normally, the business is the sender. If a visitor has
 * signed up with an unconfirmed email, the real owner of the email may not know the business. The mail then only
 * mentions the business (`about`).
 */
const senderTo = (user: User, path: string) => {
  const { language, business } = recipientOfAccount(user)
  const inBrand = inBrandOf(business, path)
  if (!isUnverifiedAccount(user._id)) return { language, business, inBrand }
  const about = business && !isUnverifiedAccount(business.userId) ? businessName(business) : undefined
  return { language, about, inBrand }
}

/**
 * Mails a link for a new password. If a visitor has signed up with an unconfirmed email, the mail also tells the real
 * owner of the email how to sign up.
 */
export const sendPasswordLink = (user: User, path: string) => {
  const { language, business, inBrand } = senderTo(user, path)
  const isUnknown = isUnverifiedAccount(user._id)
  sendPasswordMail(user.email, language, letter('accounts.newPassword', { isUnknown }, inBrand), business)
}

/**
 * Mails a link that confirms that this email belongs to the user's account. With `endsOther`, the mail warns that
 * another, unconfirmed account will lose the email.
 */
export const askToConfirm = (email: string, user: User, path: string, endsOther = false) => {
  const { language, business, about, inBrand } = senderTo(user, path)
  sendAccessMail(email, language, letter('accounts.confirmation', { about, endsOther }, inBrand), business)
}

/**
 * Sends a mail to the previous email address after the email of an account was changed. Otherwise, a person who finds
 * an unlocked phone could take over the account unnoticed.
 */
export const announceNewEmail = (former: string, user: User) => {
  const { language, business } = recipientOfAccount(user)
  const values = { email: user.email, isClient: !!business }
  sendLetter(former, language, letter('accounts.newEmail', values), business)
}

/** Invites a person to join the owner's team. */
export const sendInvitation = ({ _id, name = '', email = '' }: Guest, owner: Professional, proof: string) => {
  const values = { team: businessName(owner), name: fixCapitals(name), ended: lostEmailWarning(email) }
  const path = `/invitacion/${_id}?proof=${proof}`
  sendAccessMail(email, languageOf(owner), letter('accounts.teamInvitation', values, path), owner)
}

export const greetCollaborator = (member: Professional, owner: Professional) => {
  const values = { team: businessName(owner), name: fixCapitals(member.personalData?.name) }
  const welcome = letter('accounts.welcomeToTeam', values, '/acceso-profesionales')
  sendLetter(member.personalData!.email!, languageOf(member), welcome, owner)
}

export const announceCollaborator = (member: Professional, owner: Professional) =>
  writeToOwner(owner, letter('accounts.newMember', { name: fullName(member) }, '/equipo'))
