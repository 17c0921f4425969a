import type { Automation } from '@/both/contract/automations'
import { groupIdOf } from '@/both/nutrition'
import { defineMethods } from '../../connection/methods'
import { teamOf } from '../../rights/rights'
import { db } from '../../store/store'

export const methods = defineMethods({
  /** Returns the plans, products and tags whose automations give this item to clients. */
  automaticGivers(caller, itemId) {
    const team = teamOf(caller)
    const groups = db.GroupsPlanNutri.find({ team, 'planes.id': itemId, removed: { $ne: true } })
    const itemIds = new Set([itemId, ...groups.map(({ _id }) => _id)])
    const gives = ({ automations = [] }: { readonly automations?: readonly Automation[] }) =>
      automations.flatMap(itemsIn).some(id => itemIds.has(id) || itemIds.has(groupIdOf(id, team)))
    const onSale = { removed: { $ne: true } }
    const asGiver = (kind: 'plan' | 'product' | 'tag') => (giver: { name: string }) => ({
      kind,
      name: giver.name,
    })
    return [
      ...db.SubscriptionPlans.find({ owner: team, ...onSale })
        .filter(gives)
        .map(asGiver('plan')),
      ...db.Addons.find({ professionalId: team, ...onSale })
        .filter(gives)
        .map(asGiver('product')),
      ...db.Tags.find({ professionalId: team }).filter(gives).map(asGiver('tag')),
    ]
  },
})

/** Returns the ids of the library items that an automation gives. */
function itemsIn(automation: Automation): readonly string[] {
  if (automation.type === 'groupNutrition') return automation.groupId
  if (automation.type === 'autoForm') return automation.formId
  return automation.type === 'workoutProgram' ? [automation.programId] : []
}
