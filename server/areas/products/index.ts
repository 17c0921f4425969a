export { redeemCoupon, usableCoupon } from './coupons'
export { changeOffers } from './offeredPlans'
