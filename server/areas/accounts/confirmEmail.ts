import { defineMethods } from '../../connection/methods'
import { checkPassword } from './accounts'
import { confirmAddress, accountOfLink, replaceEmail } from './emailConfirmation'
import { HOUR, newPasswordPath } from './newPassword'

export const methods = defineMethods({
  /**
   * Confirms the email of an account. Opening the link is not enough: a stranger can sign up with another person's
   * email, and that person may open the link because the mail looks familiar. So the user must also be signed in to
   * that account, or enter its password.
   */
  async confirmEmail({ userId, connection }, token, password) {
    const { user } = accountOfLink(token)
    const ownerOf = password
      ? await checkPassword(connection, user.email || user._id, user, password)
      : undefined
    return () => {
      const { user, email } = accountOfLink(token)
      const { _id, roles, unconfirmed } = user
      const isNew = email !== user.email
      const result = { email, roles, isConfirmed: true }
      if (!isNew && !unconfirmed) return result
      if (userId !== _id && ownerOf?.()._id !== _id) {
        const wayIn = isNew ? undefined : newPasswordPath(_id, HOUR)
        return { ...result, isConfirmed: false, wayIn }
      }
      if (isNew) replaceEmail(user, email)
      confirmAddress(_id)
      return result
    }
  },
})
