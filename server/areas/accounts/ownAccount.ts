import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { professionalSide, signedIn } from '../../connection/rights'
import { db } from '../../store/store'
import { announceNewEmail } from './accountMails'
import { checkNewEmail, claimEmail, normalEmail } from './accounts'

export const methods = defineMethods({
  // The old address opens the account until the new one does, whatever happens between the two calls.
  removeEmail(caller, wanted) {
    const { email } = db.Users.findOne(signedIn(caller))!
    if (normalEmail(wanted) !== email) checkNewEmail(wanted)
    return [{ address: email }]
  },
  addEmailClient(caller, wanted) {
    const email = replaceEmail(caller, wanted)
    if (email) db.Clients.change(caller.client!._id, client => (client.personalData.email = email))
  },
  addEmail(caller, wanted) {
    const email = replaceEmail(caller, wanted)
    if (!email) return
    db.Professionals.change(professionalSide(caller)._id, own => {
      own.personalData = { ...own.personalData, email }
    })
  },
  updateUserLanguage(caller, language) {
    db.Users.change(signedIn(caller), user => (user.profile = { ...user.profile, language }))
  },
})

/** Gives the new address, unless it is the one that the account has. */
function replaceEmail(caller: Caller, wanted: string) {
  const email = normalEmail(wanted)
  const userId = signedIn(caller)
  const { email: former } = db.Users.findOne(userId)!
  if (former === email) return undefined
  claimEmail(email)
  db.Users.change(userId, user => (user.email = email))
  announceNewEmail(former, db.Users.findOne(userId)!)
  return email
}
