import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { signedIn } from '../../connection/rights'
import { db } from '../../store/store'
import { clearPendingEmail, isFreeEmail, normalEmail } from './accounts'
import { mailConfirmation, replaceEmail } from './addresses'
import { checkWantedEmail } from './givingWay'
import { now } from '../../time/clock'

export const methods = defineMethods({
  // Only checks the new email. The old one opens the account until the new one is confirmed.
  removeEmail(caller, wanted) {
    const { email } = db.Users.findOne(signedIn(caller))!
    if (normalEmail(wanted) !== email) checkWantedEmail(wanted)
    return [{ address: email }]
  },
  addEmailClient: askForEmail,
  addEmail: askForEmail,
  updateUserLanguage(caller, language) {
    db.Users.change(signedIn(caller), user => (user.profile = { ...user.profile, language }))
    // A copy for the client's document, where the team reads it.
    const { client } = caller
    if (client) db.Clients.change(client._id, draft => (draft.settings = { ...draft.settings, language }))
  },
})

/** Sends a link that gives the account this email or, if it has it already, confirms it. */
function askForEmail(caller: Caller, wanted: string) {
  const email = normalEmail(wanted)
  const user = db.Users.findOne(signedIn(caller))!
  const isNew = email !== user.email
  if (isNew) checkWantedEmail(email)
  // An account that has lost its email to the real owner has none to use until the confirmation. So it gets a free one
  // at once, as at a sign-up.
  if (!user.email && isFreeEmail(email)) {
    replaceEmail(user, email)
    return mailConfirmation(db.Users.findOne(user._id)!)
  }
  db.Users.change(user._id, draft => {
    if (isNew) Object.assign(draft, { newEmail: email, newEmailAt: now() })
    else clearPendingEmail(draft)
  })
  if (isNew || user.unconfirmed) mailConfirmation(user, email)
}
