import { z } from 'zod'
import { id, type Shape } from './define'
import { envelope, localText } from './library'

export const sessionTypeShape = z.looseObject({
  _id: id,
  name: localText,
  /** "type-custom_1" to "type-custom_9". */
  color: z.string(),
  ...envelope,
})
export type SessionType = Shape<typeof sessionTypeShape>

/** What sessions, offers and vouchers hold of their type. Its colour is looked up by the id. */
export const sessionTypeCopy = z.looseObject({ _id: id, name: localText, color: z.string().optional() })
export type SessionTypeCopy = Shape<typeof sessionTypeCopy>
