import { z } from 'zod'
import { id } from './define'

/** One text per language code, and `default` for those without their own. A plain text stands for itself. */
export const localText = z.union([z.string(), z.record(z.string(), z.string())])

/** What every library item carries besides its content; the server writes it. */
export const envelope = {
  /** The professional id of the author. */
  owner: id.optional(),
  ownerName: z.string().optional(),
  /** The professional id of the author's team owner. */
  team: id.optional(),
  /** Shared by the platform: nobody may change it. */
  public: z.boolean().optional(),
  removed: z.boolean().optional(),
  createdAt: z.date().optional(),
  updatedAt: z.date().optional(),
}
