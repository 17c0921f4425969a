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
  /** In lower case and without outer spaces. Clients' documents contain the tags in the same form. */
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
  /** `_start` has the automations when the edit began. */
  updateTags: method(
    'owner',
    [z.object({ _tagId: idOf('Tags'), _automations: automations, _start: addedLater(automations) })],
    done,
  ),
  clientsCountByTags: method('team', [], z.array(z.object({ _id: id, countClient: z.number() }))),
  /** Returns the kinds of items that use a tag, and those that clients lose if the tag is deleted. */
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
