export { countCoupon, couponAgain, isInCurrency, usableCoupon } from './coupons'
export { changeOffers } from './offeredPlans'
