import { z } from 'zod'
import { automationShape } from './automations'
import {
  addedLater,
  done,
  id,
  idOf,
  keyOf,
  list,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'

export const tagShape = z.looseObject({
  _id: idOf('Tags'),
  /** In lower case, without spaces at the beginning and the end. The documents of clients contain the same text. */
  name: z.string(),
  type: z.literal('client'),
  professionalId: id,
  automations: z.array(automationShape),
  createdAt: moment,
})
export type Tag = Shape<typeof tagShape>

const tagName = text(100)
const automations = list(automationShape, 11)

export const methods = {
  /** Returns whether the name is taken. */
  existTags: method('owner', [z.object({ _tagName: tagName, _type: z.literal('client') })], z.boolean()),
  createNewTag: method(
    'owner',
    [z.object({ _tagName: tagName, _automations: automations, _type: z.literal('client') })],
    done,
  ),
  /** `_start` has the automations as they were when the user began to edit them. */
  updateTags: method(
    'owner',
    [z.object({ _tagId: idOf('Tags'), _automations: automations, _start: addedLater(automations) })],
    done,
  ),
  clientsCountByTags: method('team', [], z.array(z.object({ _id: id, countClient: z.number() }))),
  /** Returns everything that depends on a tag, such as groups and documents, grouped by type. */
  allItemsTags: method(
    'owner',
    [z.object({ _tagName: keyOf('Tags', 'name', 100), _professionalId: idOf('Professionals') })],
    z.array(z.object({ type: z.string(), count: z.number(), names: z.array(z.string()) })),
  ),
  deleteClientTags: method(
    'owner',
    [z.object({ _tagId: idOf('Tags'), _profId: idOf('Professionals'), _type: z.literal('client') })],
    done,
  ),
}

export const publications = {
  allTagsByUser: publication('team', [], ['Tags']),
}
