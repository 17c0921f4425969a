import { defineMethods } from '../../connection/methods'
import { signedIn } from '../../connection/rights'
import { db } from '../../store/store'
import { announceNewEmail } from './accountMails'
import { checkNewEmail, normalEmail } from './accounts'

export const methods = defineMethods({
  // The old address opens the account until the new one does, whatever happens between the two calls.
  removeEmail(caller, wanted) {
    const { email } = db.Users.findOne(signedIn(caller))!
    if (normalEmail(wanted) !== email) checkNewEmail(wanted)
    return [{ address: email }]
  },
  addEmailClient(caller, wanted) {
    const email = normalEmail(wanted)
    const userId = signedIn(caller)
    const { email: former } = db.Users.findOne(userId)!
    if (former === email) return
    checkNewEmail(email)
    db.Users.change(userId, user => (user.email = email))
    announceNewEmail(former, db.Users.findOne(userId)!)
    db.Clients.change(caller.client!._id, client => (client.personalData.email = email))
  },
  updateUserLanguage(caller, language) {
    db.Users.change(signedIn(caller), user => (user.profile = { ...user.profile, language }))
  },
})
