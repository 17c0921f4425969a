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
  /** The professional id of the author's team owner. */
  team: referenceId.optional(),
  /** The platform shares the item with all teams. No team can change it. */
  public: z.boolean().optional(),
  removed: z.boolean().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
}

/** The kinds of items that may need the owner's approval. For foods, the type of the food is used. */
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

/** An item that waits for approval, with all its content. A change of an approved item has the same id. */
export const itemToValidateShape = z.looseObject({
  _id: idOf('ItemsToValidate'),
  type: z.enum(ITEM_KINDS),
  validated: z.boolean(),
  /** When the author submitted this version. Corrections by the owner do not change this date. */
  handedInAt: moment.optional(),
  /** The library has an approved version of this item. */
  replaces: z.boolean().optional(),
  /**
   * The paths of fields that the owner has changed in the approved version since. Approving this item would undo these
   * changes.
   */
  clashes: z.array(z.array(text())).optional(),
  name: localText.optional(),
  ...itemFields,
})
export type ItemToValidate = Shape<typeof itemToValidateShape>

/** The `handedInAt` of the version that the caller has read, or null. If there is a newer version, the call throws. */
export const versionRead = addedLater(moment.nullable())

/** The result of saving an item. `waits`: the item is not in the library yet, because the owner has to approve it. */
export const saved = z.object({ _id: id, waits: z.boolean() })
export type Saved = Shape<typeof saved>

export const methods = {
  /** Rejects or withdraws an item that waits for approval. An approved version stays in the library. */
  removeItemToValidate: method('team', [idOf('ItemsToValidate'), versionRead], done),
  /**
   * Returns the version of an item that waits for approval, if there is one. Deleting the item also deletes this
   * version.
   */
  waitingVersion: method(
    'team',
    [referenceId],
    z.object({ handedInAt: moment.optional(), ownerName: z.string() }).optional(),
  ),
}

/**
 * Declares a publication that sends one page of the library items of a collection or, without a page, all of them. The
 * content of the items is not sent.
 */
export const listOf = <Name extends CollectionName>(collection: Name) =>
  publication('team', [pageWanted.optional()], [collection], ['found'])

export const publications = {
  /** For the owner: all items that wait for approval. For collaborators: those that they have submitted. */
  allItemsToValidate: publication('team', [], ['ItemsToValidate']),
}
