import { z } from 'zod'
import { added, done, id, idOf, mentioned, method, moment, publication, text, type Shape } from './define'
import type { CollectionName } from '../collectionNames'
import { pageWanted } from './lists'

/** One text per language code, and `default` for those without their own. A plain text stands for itself. */
export const localText = z.union([text(), z.record(text(20), text())])
/** What a form holds: in the reader's language, and the same as `default`, without which others could not read it. */
export const inOneLanguage = <T extends z.ZodType>(value: T) =>
  z.object({ default: value, es: value.optional(), en: value.optional() })

/** What every library item carries besides its content; the server writes it. */
export const envelope = {
  /** The professional id of the author. */
  owner: mentioned.optional(),
  ownerName: text(500).optional(),
  /** The professional id of the author's team owner. */
  team: mentioned.optional(),
  /** Shared by the platform: nobody may change it. */
  public: z.boolean().optional(),
  removed: z.boolean().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
}

/** The library kinds that wait for the owner's approval. A food waits under its own type. */
export const ITEM_KINDS = [
  'exercises',
  'workouts',
  'videoSessions',
  'recipes',
  'generic',
  'specific',
  'supplement',
  'nutritionPlans',
  'Documents',
  'programs',
] as const
export type ItemKind = (typeof ITEM_KINDS)[number]

/** What a collaborator has handed in: the whole item. The change of an approved one has the same id. */
export const itemToValidateShape = z.looseObject({
  _id: idOf('ItemsToValidate'),
  type: z.enum(ITEM_KINDS),
  validated: z.boolean(),
  /** When its author sent this version. What the owner corrects in it is no new one. */
  handedInAt: moment.optional(),
  /** Whether an approved version stands in the library. */
  replaces: z.boolean().optional(),
  /** What the owner has changed in the approved version, too, since it was handed in: approving takes that back. */
  clashes: z.array(z.array(text())).optional(),
  name: localText.optional(),
  ...envelope,
})
export type ItemToValidate = Shape<typeof itemToValidateShape>

/** The `handedInAt` of what the caller has read, null where it has none: nothing else is approved, sent back or deleted. */
export const versionRead = added(moment.nullable())

/** Where a saved item has gone: into the library, or to the owner, who has to approve it. */
export const saved = z.object({ _id: id, waits: z.boolean() })
export type Saved = Shape<typeof saved>

export const methods = {
  /** Rejects or withdraws what was handed in. An approved version stays in the library. */
  removeItemToValidate: method('team', [idOf('ItemsToValidate'), versionRead], done),
  /** What waits of an item, if anything does: it goes when the item is deleted. */
  waitingVersion: method(
    'team',
    [mentioned],
    z.object({ handedInAt: moment.optional(), ownerName: z.string() }).optional(),
  ),
}

/** The items of one kind, without their content: the page that is wanted, or else all of them. */
export const listOf = <Name extends CollectionName>(collection: Name) =>
  publication('team', [pageWanted.optional()], [collection], ['found'])

export const publications = {
  /** For the owner all that waits, for collaborators what they have handed in. */
  allItemsToValidate: publication('team', [], ['ItemsToValidate']),
}
