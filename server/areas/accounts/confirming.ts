import { defineMethods } from '../../connection/methods'
import { checkPassword } from './accounts'
import { confirmAddress, meantBy, replaceEmail } from './addresses'
import { HOUR, newPasswordPath } from './newPassword'

export const methods = defineMethods({
  /**
   * Anybody can have written an address into an account, and its reader presses what looks like the own. So the link alone
   * confirms nothing: it takes whoever is signed in there, or knows the password.
   */
  async confirmEmail({ userId, connection }, token, password) {
    const { user } = meantBy(token)
    const ownerOf = password
      ? await checkPassword(connection, user.email || user._id, user, password)
      : undefined
    return () => {
      const { user, email } = meantBy(token)
      const { _id, roles, unconfirmed } = user
      const isNew = email !== user.email
      const told = { email, roles, isConfirmed: true }
      if (!isNew && !unconfirmed) return told
      if (userId !== _id && ownerOf?.()._id !== _id) {
        const wayIn = isNew ? undefined : newPasswordPath(_id, HOUR)
        return { ...told, isConfirmed: false, wayIn }
      }
      if (isNew) replaceEmail(user, email)
      confirmAddress(_id)
      return told
    }
  },
})
