import { done, idOf, method } from './define'

export const methods = {
  /**
   * Removes a collaborator from the team. Throws if the collaborator still looks after clients. The team's owner gets
   * the collaborator's sessions and library items.
   */
  deleteCollaborator: method('owner', [idOf('Professionals')], done),
  /** Deletes an invitation, so that its link no longer works. */
  withdrawInvitation: method('owner', [idOf('Guests')], done),
}
