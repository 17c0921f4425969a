import { call } from './connection'
import { isRole } from './whoAmI'

/** Mails a link that makes an address my own, or confirms the one that I have. */
export const askToConfirm = (email: string) => call(isRole('client') ? 'addEmailClient' : 'addEmail', email)
