import { call } from './connection'
import { isRole } from './whoAmI'

/**
 * Sends a mail to `email`, with a link that confirms this address. After the confirmation, a new address replaces the
 * user's old address.
 */
export const askToConfirm = (email: string) => call(isRole('client') ? 'addEmailClient' : 'addEmail', email)
