import { loadLater } from '@/kit/layout'

export { withChosen, type Chosen, type ShownPlan } from './amounts'
export { openPlanToValidate } from './editor'
export { openMarketList } from './marketList/openers'
export { mailPlan } from './print'
export const MealList = loadLater(() => import('./MealList.vue'))
