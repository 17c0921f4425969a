import { call } from './connection'
import { isRole } from './whoAmI'

/**
 * Sends a mail with a link to this address. When the user opens the link, the address is confirmed. A new address then
 * replaces the user's old address.
 */
export const askToConfirm = (email: string) => call(isRole('client') ? 'addEmailClient' : 'addEmail', email)
