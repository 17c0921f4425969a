export { sendInvitation } from './accountMails'
export {
  checkNewEmail,
  createAccount,
  hashOf,
  hasPassword,
  isFreeEmail,
  normalEmail,
  removeAccount,
  revokeTokens,
  userByEmail,
} from './accounts'
export { countAttempt } from './attempts'
export { invitationPath } from './newPassword'
export { openAccount } from './signUp'
export { hashPassword } from './passwords'
export { askMissingQuestions } from './firstQuestions'
