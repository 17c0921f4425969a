import { loadLater } from '@/kit/layout'

export { withChosenOptions, type ChosenOptions, type ShownPlan } from './amounts'
export { openPlanToApprove } from './editor'
export { openMarketList } from './marketList/openers'
export { mailPlan } from './print'
export const MealList = loadLater(() => import('./MealList.vue'))
