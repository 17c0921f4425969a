import { randomBytes } from 'node:crypto'
import type { User } from '@/both/contract/core'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { checkAccessMailLimits } from '../../mails/outbox'
import { askToConfirm, sendPasswordLink } from './accountMails'
import { hasPassword, normalEmail, setPassword, revokeAccess, userByEmail } from './accounts'
import { confirmAddress, mailConfirmation, queryFor } from './emailConfirmation'
import { checkWantedEmail } from './emailOwnership'
import { hashPassword } from './passwords'
import { hashOf } from '../../rights/signIns'

export const HOUR = 3_600_000
/** How long an invitation is valid, in ms. */
export const TIME_TO_ACCEPT = 14 * 24 * HOUR

export const methods = defineMethods({
  sendResetPwdEmail(_caller, email) {
    const user = userByEmail(email)
    // Ends like a successful call, so that nobody learns which emails have an account.
    if (!user) return checkAccessMailLimits(normalEmail(email), 'passwordMails')
    sendPasswordLink(user, newPasswordPath(user._id, HOUR))
  },
  passwordResetAccount(_caller, token) {
    const { _id, email, behind } = ownerOfLink(token)
    if (behind) checkWantedEmail(email)
    // Opening the link confirms the email, with two exceptions. An invited account (`behind`) must not take the email
    // from another account yet. And if the account has a password, a stranger may have chosen it. In both cases, only a
    // new password confirms the email.
    if (!behind && !hasPassword(_id)) confirmAddress(_id)
    return { email }
  },
  async resetPassword({ connection }, token, password) {
    // Checked before the slow hashing, so that nobody can keep the server busy without a valid link.
    ownerOfLink(token)
    const hash = await hashPassword(password, connection.network)
    return () => {
      const { _id, roles } = ownerOfLink(token)
      confirmAddress(_id)
      // Signs out this connection first. `revokeAccess` ends all sign-ins of the account, and would close this
      // connection before the page receives the response.
      if (connection.userId === _id) connection.signOut()
      revokeAccess(_id)
      setPassword(_id, hash)
      finishOfferedSignUp(_id)
      return { roles }
    }
  },
})

/** Returns the path of a link with which the owner of the account can choose a password, once. `lifetime` is in ms. */
export function newPasswordPath(userId: string, lifetime: number, next?: string) {
  const token = randomBytes(32).toString('base64url')
  db.PasswordLinks.insert({ _id: hashOf(token), userId, endsAt: new Date(now().getTime() + lifetime) })
  return `/nueva-contrasena/${token}${queryFor(userId, next)}`
}

/**
 * Returns the path of a link with which an invited person can choose a password. It is valid for two weeks, because the
 * mail may be read days later.
 */
export const invitationPath = (userId: string, next?: string) => newPasswordPath(userId, TIME_TO_ACCEPT, next)

/**
 * Sends the first mail after a sign-up. Its link confirms the email. If the account has no password, the user can
 * choose a password on the linked page.
 */
export const mailFirstLink = (user: User) =>
  hasPassword(user._id) ? mailConfirmation(user) : askToConfirm(user.email, user, invitationPath(user._id))

const ownerOfLink = (token: string) => {
  const link = db.PasswordLinks.findOne({ _id: hashOf(token), endsAt: { $gt: now() } })
  const user = link && db.Users.findOne(link.userId)
  return user ?? refuse('linkEnded')
}

/**
 * Completes the sign-up of a client whom the team has added together with an offered plan. Such a client only has to
 * choose a password. Other added clients (`pendingInvitation`) also have to answer questions.
 */
function finishOfferedSignUp(userId: string) {
  const added = {
    'subscriptionData.plan_name': 'Añadido',
    'subscriptionData.pendingInvitation': { $ne: true },
  }
  const client = db.Clients.findOne({ userId, ...added })
  if (client) db.Clients.change(client._id, draft => (draft.subscriptionData.plan_name = 'Invitado'))
}
