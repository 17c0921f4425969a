import { defineAsyncComponent } from 'vue'

/** The client's vouchers that can still be used. Shown in the client's record, and to the client. */
export const ClientVouchers = defineAsyncComponent(() => import('./ClientVouchers.vue'))
export { nameOfVoucher, termsOfOffer, termsOfVoucher } from './texts'
export { linkBonusTo } from './openers'
export { maxNumPeriod } from './voucherValues'
export { default as VoucherConsumedBar } from './VoucherConsumedBar.vue'
/** For forms of sessions that clients cannot book. */
export const UnusedVoucherHint = defineAsyncComponent(() => import('./UnusedVoucherHint.vue'))
/** The voucher that is included in a product. */
export const ProductVoucher = defineAsyncComponent(() => import('./ProductVoucher.vue'))
