import { isUsedUp } from '@/both/sessionVouchers'
import { db } from '../../store/store'
import { holdPlanPacks } from './ofPlans'
import { endRenewal } from './renewing'
import { changeVoucher } from './using'

const payerOf = (customer: string) => db.Clients.findOne({ 'subscriptionData.stripeCustomer': customer })

/** Those that were bought with an invoice and still hold sessions. */
export const packsBoughtWith = (customer: string, invoice: string) =>
  (payerOf(customer)?.subscriptionData.sessionVouchers ?? []).filter(
    voucher => voucher.invoice === invoice && !voucher.goToHistory && !isUsedUp(voucher),
  )

/** The money went back, and with it the sessions that were not used, and those that were still to come. */
export function withdrawPacks(customer: string, invoice: string) {
  const client = payerOf(customer)
  if (!client) return
  for (const { id } of packsBoughtWith(customer, invoice))
    changeVoucher(client._id, id, draft => (draft.goToHistory = true))
  for (const { _id } of db.VoucherRenewals.find({ clientId: client._id, 'pack.invoice': invoice }))
    endRenewal(_id)
  const { stripeSubscription } = client.subscriptionData
  for (const { _id } of db.CardSubscriptions.find({ _id: stripeSubscription ?? '', invoice }))
    db.CardSubscriptions.change(_id, draft => (draft.isPaidBack = true))
  holdPlanPacks(client)
}
