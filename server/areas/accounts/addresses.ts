import type { User } from '@/both/contract/core'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { isSealed, sealOf } from '../../connection/seals'
import { dropWaiting, sendWaiting } from '../../mails/outbox'
import { db } from '../../store/store'
import { announceNewEmail, askToConfirm } from './accountMails'
import { claimEmail, endPasswordLinks } from './accounts'

export const methods = defineMethods({
  confirmEmail(_caller, token) {
    const [userId = '', seal = ''] = token.split('.')
    const user = db.Users.findOne(userId)
    const wanted = [user?.newEmail, user?.email].find(email => email && isSealed(seal, userId, email))
    if (!user || !wanted) return refuse('linkEnded', 'Este enlace ya se ha utilizado o ha caducado.')
    if (wanted !== user.email) replaceEmail(user, wanted)
    confirmAddress(userId)
    return { email: wanted, roles: user.roles }
  },
})

const languageQuery = ({ profile }: User) => (profile?.language ? `?lang=${profile.language}` : '')

/** Where the reader of a mail to this address shows that it is theirs. */
export const confirmingPath = (userId: string, email: string) =>
  `/correo/${userId}.${sealOf(userId, email)}${languageQuery(db.Users.findOne(userId)!)}`

/** Whoever uses a link that was sent to the account's address reads what is sent there. Gives the user's id. */
export function confirmAddress(userId: string) {
  const { unconfirmed, email } = db.Users.findOne(userId)!
  if (!unconfirmed) return userId
  db.Users.change(userId, user => delete user.unconfirmed)
  sendWaiting(email)
  return userId
}

/** Stands in links that are mailed to somebody who has no account yet, and in no others. */
export const proofOf = (email: string) => sealOf('reads', email)
export const isProof = (proof: string, email: string) => isSealed(proof, 'reads', email)

export const mailConfirmation = (user: User, email = user.email) =>
  askToConfirm(email, user, confirmingPath(user._id, email))

/** The former address opened the account until now, and so did the links that were sent there. */
function replaceEmail(user: User, email: string) {
  const { _id, email: former, unconfirmed } = user
  claimEmail(email)
  db.Users.change(_id, draft => {
    draft.email = email
    delete draft.newEmail
  })
  endPasswordLinks(_id)
  for (const own of db.Clients.find({ userId: _id }))
    db.Clients.change(own._id, ({ personalData }) => (personalData.email = email))
  for (const own of db.Professionals.find({ userId: _id }))
    db.Professionals.change(own._id, draft => (draft.personalData = { ...draft.personalData, email }))
  if (unconfirmed) dropWaiting(former)
  else announceNewEmail(former, db.Users.findOne(_id)!)
}
