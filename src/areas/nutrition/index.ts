import { loadLater } from '@/kit/layout'

export { withChosenOptions as withChosen, type ChosenOptions as Chosen, type ShownPlan } from './amounts'
export { openPlanToApprove } from './editor'
export { openMarketList } from './marketList/openers'
export { mailPlan } from './print'
export const MealList = loadLater(() => import('./MealList.vue'))
