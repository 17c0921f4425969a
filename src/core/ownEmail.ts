import { call } from './connection'
import { isRole } from './whoAmI'

/** Sends a link to this address. Opening it confirms the address, and makes it the user's if it is a new one. */
export const askToConfirm = (email: string) => call(isRole('client') ? 'addEmailClient' : 'addEmail', email)
