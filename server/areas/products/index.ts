export { PACK_ON_SALE } from './content'
export { countCoupon, couponAgain, isInCurrency, usableCoupon } from './coupons'
export { changeOffers } from './offeredPlans'
