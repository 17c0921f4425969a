import { z } from 'zod'
import { id, type Shape } from './define'
import { sessionTypeCopy } from './sessionTypes'

/** A session that clients take part in, online or face to face. */
export const liveSessionShape = z.looseObject({
  _id: id,
  /** The professional id of whoever leads it. */
  owner: id,
  title: z.string(),
  details: z.string().optional(),
  date: z.date(),
  /** In minutes. */
  duration: z.number(),
  sessionType: z.enum(['online', 'face2face']),
  categorySession: sessionTypeCopy.optional(),
  joinURL: z.string().optional(),
  /** "live" for a meeting, "session" for a video of the library. */
  source: z.string().optional(),
  /** Client ids. */
  participants: z.array(z.string()).optional(),
  /** How many can take part; without one, everybody. */
  limit: z.union([z.number(), z.string()]).optional(),
  tags: z.array(z.string()).optional(),
  removed: z.boolean().optional(),
  createdAt: z.date().optional(),
  updatedAt: z.date().optional(),
})
export type LiveSession = Shape<typeof liveSessionShape>
