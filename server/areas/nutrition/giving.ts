import { db } from '../../store/store'
import { planMeals } from '../calendar'
import { inLibrary } from '../library'
import { registerGiving } from '../sharing'
import { givePlan, hasPlainCopy, takePlan } from './givenPlans'

registerGiving('nutritionPlan', {
  give(team, _id) {
    const plan = db.NutritionPlans.findOne({ _id, ...inLibrary(team, true) })
    return (
      plan &&
      (({ client, by, giftId, repeatDates }) => {
        const nutritionPlanId = givePlan(client._id, plan, { giftId })
        if (repeatDates) planMeals({ client, nutritionPlanId, by, giftId, ...repeatDates })
      })
    )
  },
  holders: (clients, planId) => clients.filter(client => hasPlainCopy(client, planId)),
  take: takePlan,
})
