export { givePlan, hasPlan, takePlan } from './givenPlans'
