export { countCoupon, usableCoupon } from './coupons'
export { changeOffers } from './offeredPlans'
