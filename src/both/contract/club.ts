import { z } from 'zod'
import { done, idOf, method } from './define'

export const methods = {
  /** Makes a professional a member of the club. */
  getTraloClub: method('owner', [z.object({ profId: idOf('Professionals') })], done),
}
