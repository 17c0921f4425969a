import type { SessionVoucher } from '@/both/contract/vouchers'
import { usedOf } from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { holdPlanPacks } from './ofPlans'
import { endRenewal } from './renewing'
import { changeVoucher } from './using'

const payerOf = (customer: string) => db.Clients.findOne({ 'subscriptionData.stripeCustomer': customer })

const boughtWith = (customer: string, invoice: string) =>
  (payerOf(customer)?.subscriptionData.sessionVouchers ?? []).filter(voucher => voucher.invoice === invoice)

/** What is booked is not used before its day, and what has come back from another pack was not bought with this one. */
const leftOf = (voucher: SessionVoucher) => {
  const { sessions, returnedSessions = 0, redeemDates = [] } = voucher
  const booked = redeemDates.filter(({ sessionDate }) => sessionDate > now())
  return Number(sessions) - Math.max(0, usedOf(voucher) - booked.length - returnedSessions)
}
/** The packs that were bought with an invoice, with as many sessions as they still hold. */
export const packsBoughtWith = (customer: string, invoice: string) =>
  boughtWith(customer, invoice)
    .filter(({ goToHistory }) => !goToHistory)
    .map(voucher => ({ name: voucher.name ?? '', left: leftOf(voucher) }))
    .filter(({ left }) => left > 0)

/** The money went back, and with it the sessions that were not used, and those that were still to come. */
export function withdrawPacks(customer: string, invoice: string) {
  const client = payerOf(customer)
  if (!client) return
  for (const { id } of boughtWith(customer, invoice))
    changeVoucher(client._id, id, draft => void Object.assign(draft, { goToHistory: true, isPaidBack: true }))
  for (const { _id } of db.VoucherRenewals.find({ clientId: client._id, 'pack.invoice': invoice }))
    endRenewal(_id)
  const { stripeSubscription } = client.subscriptionData
  for (const { _id } of db.CardSubscriptions.find({ _id: stripeSubscription ?? '', invoice }))
    db.CardSubscriptions.change(_id, draft => (draft.isPaidBack = true))
  holdPlanPacks(client)
}
