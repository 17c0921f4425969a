export { sendInvitation } from './accountMails'
export { hasPassword, isFreeEmail, normalEmail, removeAccount } from './accounts'
export { confirmAddress, confirmingPath } from './addresses'
export { invitationPath, mailFirstLink } from './newPassword'
export { isProof, newStartOf, proofOf } from './proofs'
export { openAccount, signUpWith } from './signUp'
export { hashPassword } from './passwords'
export {
  canBeginAnew,
  canBeUnused,
  checkWantedEmail,
  createInvited,
  endedBy,
  makeWay,
  unusedAccount,
} from './unused'
export { askMissingQuestions } from './firstQuestions'
