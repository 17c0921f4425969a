export { sendInvitation } from './accountMails'
export { checkNewEmail, createAccount, hashOf, normalEmail, revokeTokens } from './accounts'
export { invitationPath } from './newPassword'
export { openAccount } from './signUp'
