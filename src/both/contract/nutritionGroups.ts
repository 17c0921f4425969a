import { z } from 'zod'
import { added, done, id, idOf, list, method, text, type Shape } from './define'
import { envelope, listOf } from './library'

const entry = z.object({
  id: idOf('NutritionPlans'),
  /** As the client will know the plan. */
  name: text(500),
})
export type GroupEntry = Shape<typeof entry>

const content = {
  name: text(500),
  description: text(),
  /** In the order in which a client gets them; one may stand there twice. */
  planes: list(entry, 100),
}

/** Plans that are given together. */
export const nutritionGroupShape = z.looseObject({
  _id: idOf('GroupsPlanNutri'),
  ...content,
  description: content.description.optional(),
  ...envelope,
})
export type NutritionGroup = Shape<typeof nutritionGroupShape>

const edited = z.object(content)

export const methods = {
  addGroupNutriPlan: method('team', [content.planes, content.name, content.description], id),
  /** What is sent as it was at the start stays as others may have made it meanwhile. */
  updateGroupNutrition: method('team', [edited.extend({ id: idOf('GroupsPlanNutri') }), added(edited)], done),
  duplicateGroupNutritionPlan: method('team', [idOf('GroupsPlanNutri')], id),
  removeGroupPlan: method('team', [idOf('GroupsPlanNutri')], done),
  /** Gives a client all plans of a group that are still there, and tells the ids of the copies. */
  addGroupNutritionToClient: method('team', [idOf('GroupsPlanNutri'), idOf('Clients')], z.array(id)),
}

export const publications = {
  allGroupsPlanNutri: listOf('GroupsPlanNutri'),
}
