import { defineAsyncComponent } from 'vue'

/** What somebody can still pay sessions with, in the record and for the client. */
export const ClientVouchers = defineAsyncComponent(() => import('./ClientVouchers.vue'))
export { nameOfVoucher, termsOfOffer, termsOfVoucher } from './texts'
export { linkBonusTo } from './openers'
export { maxNumPeriod } from './voucherValues'
export { default as VoucherConsumedBar } from './VoucherConsumedBar.vue'
/** The voucher that comes with a product. */
export const ProductVoucher = defineAsyncComponent(() => import('./ProductVoucher.vue'))
