export { VOUCHER_OFFER_FIELDS } from './content'
export { countCoupon, reusableCoupon, isInCurrency, usableCoupon } from './coupons'
export { changeOffers } from './offeredPlans'
