import { z } from 'zod'
import { done, idOf, method } from './define'

export const methods = {
  /** Adds a professional to the members of the club. */
  getTraloClub: method('owner', [z.object({ profId: idOf('Professionals') })], done),
}
