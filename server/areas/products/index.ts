export { PACK_ON_SALE } from './content'
export { countCoupon, reusableCoupon, isInCurrency, usableCoupon } from './coupons'
export { changeOffers } from './offeredPlans'
