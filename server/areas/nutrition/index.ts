export { givePlan, hasPlan, takePlan } from './clientPlans'
