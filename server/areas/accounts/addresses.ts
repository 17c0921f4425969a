import type { User } from '@/both/contract/core'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { isSealed, sealOf } from '../../connection/seals'
import { dropWaiting, sendWaiting } from '../../mails/outbox'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { announceNewEmail, askToConfirm } from './accountMails'
import { endPasswordLinks } from './accounts'
import { takeEmail, unusedAccount } from './unused'

export const methods = defineMethods({
  confirmEmail(_caller, token) {
    const [userId = '', seal = ''] = token.split('.')
    const user = db.Users.findOne(userId)
    const isOf = (email?: string) => !!email && isSealed(seal, userId, email)
    const wanted = isOf(user?.newEmail) && isWanted(user!) ? user!.newEmail : user?.email
    if (!user || !wanted || !isOf(wanted))
      return refuse('linkEnded', 'Este enlace ya se ha utilizado o ha caducado.')
    if (wanted !== user.email) replaceEmail(user, wanted)
    confirmAddress(userId)
    return { email: wanted, roles: user.roles }
  },
})

const LONGEST_CHANGE = 2 * 24 * 3_600_000
/** Whoever finds an open phone must not get the account by it months later. */
const isWanted = ({ newEmailAt }: User) =>
  !!newEmailAt && now().getTime() - newEmailAt.getTime() <= LONGEST_CHANGE

const languageQuery = ({ profile }: User) => (profile?.language ? `?lang=${profile.language}` : '')

/** Where the reader of a mail to this address shows that it is theirs. */
export const confirmingPath = (userId: string, email: string) =>
  `/correo/${userId}.${sealOf(userId, email)}${languageQuery(db.Users.findOne(userId)!)}`

/** Whoever uses a link that was sent to the account's address reads what is sent there. Gives the user's id. */
export function confirmAddress(userId: string) {
  const { unconfirmed, email, behind } = db.Users.findOne(userId)!
  if (!unconfirmed) return userId
  if (behind) takeEmail(email)
  db.Users.change(userId, user => {
    delete user.behind
    delete user.unconfirmed
    delete user.byVisitor
  })
  sendWaiting(email)
  return userId
}

/** Stands in links that are mailed to somebody who has no account yet, and in no others. */
export const proofOf = (email: string) => sealOf('reads', email)
export const isProof = (proof: string, email: string) => isSealed(proof, 'reads', email)

export const mailConfirmation = (user: User, email = user.email) =>
  askToConfirm(email, user, confirmingPath(user._id, email), email !== user.email && !!unusedAccount(email))

/** Nobody wants another address any more. */
export function forgetChange(user: User) {
  delete user.newEmail
  delete user.newEmailAt
}

/** The former address opened the account until now, and so did the links that were sent there. */
function replaceEmail(user: User, email: string) {
  const { _id, email: former, unconfirmed } = user
  takeEmail(email)
  db.Users.change(_id, draft => {
    draft.email = email
    forgetChange(draft)
  })
  endPasswordLinks(_id)
  for (const own of db.Clients.find({ userId: _id }))
    db.Clients.change(own._id, ({ personalData }) => (personalData.email = email))
  for (const own of db.Professionals.find({ userId: _id }))
    db.Professionals.change(own._id, draft => (draft.personalData = { ...draft.personalData, email }))
  if (unconfirmed) dropWaiting(former)
  else announceNewEmail(former, db.Users.findOne(_id)!)
}
