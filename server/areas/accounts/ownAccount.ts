import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { signedIn } from '../../rights/rights'
import { db } from '../../store/store'
import { clearPendingEmail, isFreeEmail, normalEmail } from './accounts'
import { mailConfirmation, replaceEmail } from './emailConfirmation'
import { checkWantedEmail } from './emailOwnership'
import { now } from '../../time/clock'

export const methods = defineMethods({
  // Removes nothing, despite its name. Only checks the new email. Users sign in with the old email until the new one is
  // confirmed.
  removeEmail(caller, wanted) {
    const { email } = db.Users.findOne(signedIn(caller))!
    if (normalEmail(wanted) !== email) checkWantedEmail(wanted)
    return [{ address: email }]
  },
  addEmailClient: askForEmail,
  addEmail: askForEmail,
  updateUserLanguage(caller, language) {
    db.Users.change(signedIn(caller), user => (user.profile = { ...user.profile, language }))
    // Copies the language into the client's document, where the team reads it.
    const { client } = caller
    if (client) db.Clients.change(client._id, draft => (draft.settings = { ...draft.settings, language }))
  },
})

/** Mails a link that gives the account this email. If the account already has this email, the link confirms it. */
function askForEmail(caller: Caller, wanted: string) {
  const email = normalEmail(wanted)
  const user = db.Users.findOne(signedIn(caller))!
  const isNew = email !== user.email
  if (isNew) checkWantedEmail(email)
  // An account that has lost its email to the real owner gets the new email immediately. The mailed link then only
  // confirms the new email.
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
