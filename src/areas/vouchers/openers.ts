import { shallowRef } from 'vue'
import type { GeneratedBy, SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    addNewSessionVoucherModal: true
    redeemSessionVoucherModal: true
    historySessionVoucherModal: true
    deleteVoucherOrPassHistory: true
  }
}

/** A client's voucher; without an id, a new one. */
interface OfClient {
  clientId: string
  voucher?: SessionVoucher
}

/** The voucher that everybody gets who buys a product. */
export interface LinkBonusTo {
  /** Unset for a new one. */
  productId?: string
  /** "SUBPLAN" from a plan, "ONETIME" from an add-on. */
  type: GeneratedBy
  /** The one that is linked already; without it, a new one is composed. */
  voucher?: Partial<VoucherContent>
  /** Of a plan: how many months there are between two payments. */
  frequency?: string
  /** The product itself is new, too: how the voucher renews can still be changed. */
  isCreate: boolean
  /** Takes the composed voucher. Nothing has reached the server: the product stores it. */
  linkVoucher: (voucher: VoucherContent) => unknown
}

export const composing = shallowRef<OfClient | LinkBonusTo>()

const compose = (wanted: OfClient | LinkBonusTo) => {
  composing.value = wanted
  void openBeside('addNewSessionVoucherModal', () => import('./addNewSessionVoucherModal.vue'))
}
export const openNewVoucher = (clientId: string) => compose({ clientId })
export const openVoucherEditor = (clientId: string, voucher: SessionVoucher) => compose({ clientId, voucher })

/** Composes the voucher of a product, over the product's own dialog, which stays open beneath. */
export const linkBonusTo = (handOver: LinkBonusTo) => compose(handOver)

interface Using {
  clientId: string
  voucherId: string
  /** The used session that is corrected; without it, another one is used. */
  redeemId?: string
}
export const using = shallowRef<Using>()
export const openUse = (wanted: Using) => {
  using.value = wanted
  void openBeside('redeemSessionVoucherModal', () => import('./redeemSessionVoucherModal.vue'))
}

export const historyOf = shallowRef<string>()
export const openVoucherHistory = (clientId: string) => {
  historyOf.value = clientId
  void openBeside('historySessionVoucherModal', () => import('./historySessionVoucherModal.vue'))
}

interface Deciding {
  clientId: string
  voucher: SessionVoucher
  /** It stands in the history already. */
  comesFrom?: 'history'
  /** What was edited, is for this voucher alone or for all that will follow. */
  save?: (updateAll: boolean) => Promise<unknown>
}
export const deciding = shallowRef<Deciding>()
export const openDecision = (wanted: Deciding) => {
  deciding.value = wanted
  void openBeside('deleteVoucherOrPassHistory', () => import('./deleteVoucherOrPassHistory.vue'))
}
