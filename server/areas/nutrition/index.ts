export { givePlan, hasPlan, takePlan } from './givenPlans'
export { giveNutrition } from './groups'
