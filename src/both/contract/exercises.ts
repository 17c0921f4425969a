import { z } from 'zod'
import { idOf, type Shape } from './define'
import { envelope, localText } from './library'

export const exerciseShape = z.looseObject({
  _id: idOf('Exercises'),
  name: localText,
  description: localText.optional(),
  /** In lower case, for each language. */
  tags: z.record(z.string(), z.array(z.string())).optional(),
  /** A video's address; an exercise has this, or pictures, or neither. */
  url: z.union([z.string(), z.literal(false)]).optional(),
  /** Up to three. */
  images: z.union([z.array(z.string()), z.literal(false)]).optional(),
  thumbnailUrl: z.string().optional(),
  ...envelope,
})
export type Exercise = Shape<typeof exerciseShape>
