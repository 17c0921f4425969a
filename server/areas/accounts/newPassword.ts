import { randomBytes } from 'node:crypto'
import type { User } from '@/both/contract/core'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { countWayIn } from '../../mails/outbox'
import { askToConfirm, sendPasswordLink } from './accountMails'
import { hasPassword, normalEmail, setPassword, shutOut, userByEmail } from './accounts'
import { confirmAddress, mailConfirmation, queryFor } from './addresses'
import { checkWantedEmail } from './givingWay'
import { hashPassword } from './passwords'
import { hashOf } from '../../connection/signIns'

export const HOUR = 3_600_000
/** How long whoever was invited has to read the mail. */
export const TIME_TO_ACCEPT = 14 * 24 * HOUR

export const methods = defineMethods({
  sendResetPwdEmail(_caller, email) {
    const user = userByEmail(email)
    // Nobody learns from a refusal who has an account.
    if (!user) return countWayIn(normalEmail(email), 'remembering')
    sendPasswordLink(user, newPasswordPath(user._id, HOUR))
  },
  passwordResetAccount(_caller, token) {
    const { _id, email, behind } = ownerOfLink(token)
    if (behind) checkWantedEmail(email)
    // Whoever only looks at an invitation ends no other account, nor is a password theirs that stood there before.
    if (!behind && !hasPassword(_id)) confirmAddress(_id)
    return { email }
  },
  async resetPassword({ connection }, token, password) {
    // Hashing takes a while: who has no right to it must not keep it busy.
    ownerOfLink(token)
    const hash = await hashPassword(password, connection.network)
    return () => {
      const { _id, roles } = ownerOfLink(token)
      confirmAddress(_id)
      // Whoever is asking gets the answer, even when their own sign-in ends with it.
      if (connection.userId === _id) connection.leave()
      shutOut(_id)
      setPassword(_id, hash)
      acceptOffer(_id)
      return { roles }
    }
  },
})

/** A path at which the owner of an account chooses a password, once. */
export function newPasswordPath(userId: string, lifetime: number, next?: string) {
  const token = randomBytes(32).toString('base64url')
  db.PasswordLinks.insert({ _id: hashOf(token), userId, endsAt: new Date(now().getTime() + lifetime) })
  return `/nueva-contrasena/${token}${queryFor(userId, next)}`
}

/** The same for somebody who has not asked for it, and may read the mail days later. */
export const invitationPath = (userId: string, next?: string) => newPasswordPath(userId, TIME_TO_ACCEPT, next)

/** The first mail to whoever has signed up: without a password, the reader chooses one. */
export const mailFirstLink = (user: User) =>
  hasPassword(user._id) ? mailConfirmation(user) : askToConfirm(user.email, user, invitationPath(user._id))

const ownerOfLink = (token: string) => {
  const link = db.PasswordLinks.findOne({ _id: hashOf(token), endsAt: { $gt: now() } })
  const user = link && db.Users.findOne(link.userId)
  return user ?? refuse('linkEnded', 'Este enlace ya se ha utilizado o ha caducado. Pide otro.')
}

/** A client who was offered a plan has signed up with the password; others have questions to answer first. */
function acceptOffer(userId: string) {
  const added = {
    'subscriptionData.plan_name': 'Añadido',
    'subscriptionData.pendingInvitation': { $ne: true },
  }
  const client = db.Clients.findOne({ userId, ...added })
  if (client) db.Clients.change(client._id, draft => (draft.subscriptionData.plan_name = 'Invitado'))
}
