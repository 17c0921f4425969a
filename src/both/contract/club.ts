import { z } from 'zod'
import { done, idOf, method } from './define'

export const methods = {
  /** Adds the caller to the members of the platform's club for professionals. */
  getTraloClub: method('owner', [z.object({ profId: idOf('Professionals') })], done),
}
