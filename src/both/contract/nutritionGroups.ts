import { z } from 'zod'
import { addedLater, done, id, idOf, list, method, text, type Shape } from './define'
import { itemFields, listOf } from './library'

const entry = z.object({
  id: idOf('NutritionPlans'),
  /** The name of the client's copy of the plan. */
  name: text(500),
})
export type GroupEntry = Shape<typeof entry>

const content = {
  name: text(500),
  description: text(),
  /** The plans of the group, in the order in which a client gets them. A plan can be in the list twice. */
  planes: list(entry, 100),
}

/** A group of nutrition plans. A client gets all plans of the group at once. */
export const nutritionGroupShape = z.looseObject({
  _id: idOf('GroupsPlanNutri'),
  ...content,
  description: content.description.optional(),
  ...itemFields,
})
export type NutritionGroup = Shape<typeof nutritionGroupShape>

const edited = z.object(content)

export const methods = {
  addGroupNutriPlan: method('team', [content.planes, content.name, content.description], id),
  /** The last argument is the group as it was when the user began to edit it. */
  updateGroupNutrition: method(
    'team',
    [edited.extend({ id: idOf('GroupsPlanNutri') }), addedLater(edited)],
    done,
  ),
  duplicateGroupNutritionPlan: method('team', [idOf('GroupsPlanNutri')], id),
  removeGroupPlan: method('team', [idOf('GroupsPlanNutri')], done),
  /** Gives a client a copy of each plan in the group, except deleted plans. Returns the ids of the copies. */
  addGroupNutritionToClient: method('team', [idOf('GroupsPlanNutri'), idOf('Clients')], z.array(id)),
}

export const publications = {
  allGroupsPlanNutri: listOf('GroupsPlanNutri'),
}
