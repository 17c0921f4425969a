export { sendInvitation } from './accountMails'
export { hasPassword, normalEmail, removeAccount } from './accounts'
export { confirmAddress, confirmingPath } from './addresses'
export { invitationPath, mailFirstLink } from './newPassword'
export { isProof, proofOf } from './proofs'
export { closeInvitations, openAccount, openToTeam, signUpWith } from './signUp'
export { hashPassword } from './passwords'
export {
  isEmailUnconfirmed,
  canSignUp,
  checkInvitedEmail,
  checkWantedEmail,
  createInvited,
  lostEmailWarning,
  setRegistrationCleanup,
  giveEmail,
  hasLostEmail,
  mayGetEmail,
} from './emailOwnership'
export { askMissingQuestions } from './firstQuestions'
