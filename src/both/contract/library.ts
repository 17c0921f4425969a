import { z } from 'zod'
import {
  addedLater,
  done,
  id,
  idOf,
  referenceId,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'
import type { CollectionName } from '../collectionNames'
import { pageWanted } from './lists'

/**
 * One text for each language code, and one as `default` for all other languages. Or a single text for all languages.
 */
export const localText = z.union([text(), z.record(text(20), text())])
/** A value that the user has typed: in the user's language, and again as `default` for other languages. */
export const inOneLanguage = <T extends z.ZodType>(value: T) =>
  z.object({ default: value, es: value.optional(), en: value.optional() })

/** The fields that all library items have besides their content. The server sets them. */
export const itemFields = {
  /** The professional id of the author. */
  owner: referenceId.optional(),
  ownerName: text(500).optional(),
  /** The professional id of the team's owner. */
  team: referenceId.optional(),
  /** Whether the platform shares the item with all teams. No team can change such an item. */
  public: z.boolean().optional(),
  removed: z.boolean().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
}

/** The kinds of items that may need the owner's approval. `generic`, `specific` and `supplement` are foods. */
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

/**
 * An item that waits for approval, with all its content. A new version of an approved item has the same id as the
 * approved item.
 */
export const itemToValidateShape = z.looseObject({
  _id: idOf('ItemsToValidate'),
  type: z.enum(ITEM_KINDS),
  validated: z.boolean(),
  /** When the author submitted this version. Corrections by the owner do not change this date. */
  handedInAt: moment.optional(),
  /** Whether the library already has an approved version of this item. */
  replaces: z.boolean().optional(),
  /**
   * The paths of fields that were also changed in the approved version. Approving this item would undo these changes.
   */
  clashes: z.array(z.array(text())).optional(),
  name: localText.optional(),
  ...itemFields,
})
export type ItemToValidate = Shape<typeof itemToValidateShape>

/**
 * The `handedInAt` of the version that the caller has read, or null if no version was waiting for approval. The call
 * throws if a newer version has been submitted.
 */
export const versionRead = addedLater(moment.nullable())

/** The result of saving an item. `waits`: the item is not in the library yet, because the owner has to approve it. */
export const saved = z.object({ _id: id, waits: z.boolean() })
export type Saved = Shape<typeof saved>

export const methods = {
  /** Rejects or withdraws an item that waits for approval. An approved version stays in the library. */
  removeItemToValidate: method('team', [idOf('ItemsToValidate'), versionRead], done),
  /** Returns when and by whom a change of this library item was submitted, if the change still waits for approval. */
  waitingVersion: method(
    'team',
    [referenceId],
    z.object({ handedInAt: moment.optional(), ownerName: z.string() }).optional(),
  ),
}

/**
 * Declares a publication for a list of library items, without their content. Sends the requested page or, without an
 * argument, all items.
 */
export const listOf = <Name extends CollectionName>(collection: Name) =>
  publication('team', [pageWanted.optional()], [collection], ['found'])

export const publications = {
  /** For the owner: all items that wait for approval. For collaborators: the items that they have submitted. */
  allItemsToValidate: publication('team', [], ['ItemsToValidate']),
}
