import { done, idOf, method } from './define'

export const methods = {
  /**
   * Removes a collaborator from the team. Throws if the collaborator still looks after clients. Sessions and library
   * items pass to the owner.
   */
  deleteCollaborator: method('owner', [idOf('Professionals')], done),
  /** Deletes an invitation, so that its link no longer works. */
  withdrawInvitation: method('owner', [idOf('Guests')], done),
}
