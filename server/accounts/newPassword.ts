import { randomBytes } from 'node:crypto'
import { now } from '../clock'
import { defineMethods } from '../connection/methods'
import { refuse } from '../connection/refuse'
import { db, transaction } from '../store/store'
import { sendPasswordLink } from './accountMails'
import { hashOf, revokeTokens, setPassword, userByEmail } from './accounts'
import { hashPassword } from './passwords'

const HOUR = 3_600_000

export const methods = defineMethods({
  sendResetPwdEmail(_caller, email) {
    const user = userByEmail(email)
    if (!user) return
    const token = randomBytes(32).toString('base64url')
    const endsAt = new Date(now().getTime() + HOUR)
    db.PasswordLinks.insert({ _id: hashOf(token), userId: user._id, endsAt })
    sendPasswordLink(user, `/nueva-contrasena/${token}`)
  },
  passwordResetAccount: (_caller, token) => ({ email: ownerOfLink(token).email }),
  async resetPassword({ connection }, token, password) {
    const hash = await hashPassword(password)
    return transaction(() => {
      const { _id, roles } = ownerOfLink(token)
      setPassword(_id, hash)
      acceptInvitation(_id)
      // Whoever is asking gets the answer, even when their own sign-in ends with it.
      if (connection.userId === _id) connection.leave()
      revokeTokens(_id)
      for (const link of db.PasswordLinks.find({ userId: _id })) db.PasswordLinks.remove(link._id)
      return { roles }
    })
  },
})

const ownerOfLink = (token: string) => {
  const link = db.PasswordLinks.findOne({ _id: hashOf(token), endsAt: { $gt: now() } })
  const user = link && db.Users.findOne(link.userId)
  return user ?? refuse('linkEnded', 'Este enlace ya se ha utilizado o ha caducado. Pide otro.')
}

/** A client whose account has a password has signed up, and has access to the app. */
function acceptInvitation(userId: string) {
  const invited = db.Clients.findOne({ userId, 'subscriptionData.plan_name': 'Añadido' })
  if (!invited) return
  db.Clients.change(invited._id, ({ subscriptionData }) =>
    Object.assign(subscriptionData, { plan_name: 'Invitado', pendingInvitation: false }),
  )
}
