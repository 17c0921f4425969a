export { sendInvitation } from './accountMails'
export { checkNewEmail, createAccount, normalEmail, revokeTokens } from './accounts'
export { invitationPath } from './newPassword'
export { openAccount } from './signUp'
