export { givePlan } from './givenPlans'
export { giveNutrition } from './groups'
