export { redeemCoupon, usableCoupon } from './coupons'
export { withdrawPlan } from './offeredPlans'
