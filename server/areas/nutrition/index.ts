export { givePlan, mealsOf } from './givenPlans'
export { giveNutrition } from './groups'
