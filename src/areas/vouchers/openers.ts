/** Opens the dialogs for vouchers. Each dialog reads what it shows from a ref in this file. */
import { shallowRef } from 'vue'
import type { GeneratedBy, SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    addNewSessionVoucherModal: true
    redeemSessionVoucherModal: true
    historySessionVoucherModal: true
    deleteVoucherOrPassHistory: true
  }
}

/** A voucher of a client. Without `voucher`, the dialog creates a new voucher. */
interface OfClient {
  clientId: string
  voucher?: SessionVoucher
}

/** The voucher that every buyer of a product gets. */
export interface LinkBonusTo {
  /** Not set for a new product. */
  productId?: string
  /** "SUBPLAN" for a plan, "ONETIME" for an add-on. */
  type: GeneratedBy
  /** The current voucher of the product. Undefined: the dialog creates a new voucher. */
  voucher?: Partial<VoucherContent>
  /** Only for plans: the months between two payments. */
  frequency?: string
  /** The product is not stored yet, so the renewal rule of its voucher can still be changed. */
  isCreate: boolean
  /** Called with the voucher that the user has entered. The caller saves this voucher together with the product. */
  linkVoucher: (voucher: VoucherContent) => unknown
}

export const editedVoucher = shallowRef<OfClient | LinkBonusTo>()

const openEditor = (wanted: OfClient | LinkBonusTo) => {
  editedVoucher.value = wanted
  void openStandaloneDialog('addNewSessionVoucherModal', () => import('./addNewSessionVoucherModal.vue'))
}
export const openNewVoucher = (clientId: string) => openEditor({ clientId })
export const openVoucherEditor = (clientId: string, voucher: SessionVoucher) =>
  openEditor({ clientId, voucher })

/** Opens the form for the voucher of a product, on top of the dialog of the product. */
export const linkBonusTo = (handOver: LinkBonusTo) => openEditor(handOver)

interface VoucherUse {
  clientId: string
  voucherId: string
  /** The id of a used session to correct. Undefined: the dialog records a new session. */
  redeemId?: string
}
export const voucherUse = shallowRef<VoucherUse>()
export const openVoucherUse = (wanted: VoucherUse) => {
  voucherUse.value = wanted
  void openStandaloneDialog('redeemSessionVoucherModal', () => import('./redeemSessionVoucherModal.vue'))
}

export const historyOf = shallowRef<string>()
export const openVoucherHistory = (clientId: string) => {
  historyOf.value = clientId
  void openStandaloneDialog('historySessionVoucherModal', () => import('./historySessionVoucherModal.vue'))
}

interface Decision {
  clientId: string
  voucher: SessionVoucher
  /** Set if the dialog was opened from the list of used up, expired and deleted vouchers. */
  comesFrom?: 'history'
  /** Saves the changes to the voucher, if the user has edited it. `updateAll`: changes all later renewals, too. */
  save?: (updateAll: boolean) => Promise<unknown>
}
export const decision = shallowRef<Decision>()
export const openVoucherDecision = (wanted: Decision) => {
  decision.value = wanted
  void openStandaloneDialog('deleteVoucherOrPassHistory', () => import('./deleteVoucherOrPassHistory.vue'))
}
