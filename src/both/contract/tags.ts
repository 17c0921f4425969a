import { z } from 'zod'
import { automationShape } from './automations'
import { done, id, method, publication, text, type Shape } from './define'

export const tagShape = z.looseObject({
  _id: id,
  /** Trimmed and in lower case, as the clients carry it. */
  name: z.string(),
  type: z.literal('client'),
  professionalId: id,
  automations: z.array(automationShape),
  createdAt: z.date(),
})
export type Tag = Shape<typeof tagShape>

const tagName = text(100)
const automations = z.array(automationShape).max(11)

export const methods = {
  /** Whether the name is taken. */
  existTags: method('owner', [z.object({ _tagName: tagName, _type: z.literal('client') })], z.boolean()),
  createNewTag: method(
    'owner',
    [z.object({ _tagName: tagName, _automations: automations, _type: z.literal('client') })],
    done,
  ),
  /** The automations, and those that the page started with. */
  updateTags: method(
    'owner',
    [z.object({ _tagId: id, _automations: automations, _start: automations })],
    done,
  ),
  clientsCountByTags: method('team', [], z.array(z.object({ _id: id, countClient: z.number() }))),
  /** Where else a tag is used. */
  allItemsTags: method(
    'owner',
    [z.object({ _tagName: tagName, _professionalId: id })],
    z.array(z.object({ type: z.string(), count: z.number() })),
  ),
  deleteClientTags: method(
    'owner',
    [z.object({ _tagId: id, _profId: id, _type: z.literal('client') })],
    done,
  ),
  /** Brings the professional's own list of tags up to date with those that the clients carry. */
  updateClientTagsOfProfessional: method('team', [id], done),
}

export const publications = {
  allTagsByUser: publication('team', [], ['Tags']),
}
