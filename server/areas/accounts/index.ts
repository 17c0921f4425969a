export { sendInvitation } from './accountMails'
export { hasPassword, normalEmail, removeAccount } from './accounts'
export { confirmAddress, confirmingPath } from './emailConfirmation'
export { invitationPath, mailFirstLink } from './newPassword'
export { isProof, proofOf } from './proofs'
export { closeInvitations, openAccount, openTeamInvitation, signUpWith } from './signUp'
export { hashPassword } from './passwords'
export {
  isEmailUnconfirmed,
  canSignUp,
  checkInvitedEmail,
  checkWantedEmail,
  createInvited,
  lostEmailWarning,
  setRegistrationCleanup,
  changeEmailForTeam,
  hasLostEmail,
  mayGetEmail,
} from './emailOwnership'
export { askMissingQuestions } from './firstQuestions'
