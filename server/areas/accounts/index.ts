export { sendInvitation } from './accountMails'
export { hasPassword, normalEmail, removeAccount } from './accounts'
export { confirmAddress, confirmingPath } from './addresses'
export { invitationPath, mailFirstLink } from './newPassword'
export { isProof, proofOf } from './proofs'
export { awaitNoMore, openAccount, openToTeam, signUpWith } from './signUp'
export { hashPassword } from './passwords'
export {
  canBeginAnew,
  canSignUp,
  checkInvitedEmail,
  checkWantedEmail,
  createInvited,
  endedBy,
  useUnfinished,
  giveEmail,
  hasLostEmail,
  mayGetEmail,
} from './givingWay'
export { askMissingQuestions } from './firstQuestions'
