import { done, idOf, method } from './define'

export const methods = {
  /**
   * Ends somebody's membership at once. Whoever still looks after clients stays; sessions and library items pass to
   * the owner.
   */
  deleteCollaborator: method('owner', [idOf('Professionals')], done),
  /** Ends the link of an invitation, into the team or as a client. */
  withdrawInvitation: method('owner', [idOf('Guests')], done),
}
