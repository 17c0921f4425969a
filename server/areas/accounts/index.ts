export { sendInvitation } from './accountMails'
export {
  checkNewEmail,
  createAccount,
  hasPassword,
  isFreeEmail,
  normalEmail,
  removeAccount,
  userByEmail,
} from './accounts'
export { confirmAddress, confirmingPath, isProof, proofOf } from './addresses'
export { invitationPath } from './newPassword'
export { openAccount } from './signUp'
export { hashPassword } from './passwords'
export { canBeUnused, checkWantedEmail, createInvited, endedBy, unusedAccount } from './unused'
export { askMissingQuestions } from './firstQuestions'
