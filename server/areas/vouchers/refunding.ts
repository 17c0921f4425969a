import type { SessionVoucher } from '@/both/contract/vouchers'
import { isWithdrawn, usedOf } from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import type { CardSubscription } from '../../store/serverTables'
import { delayPlanVouchers } from './planVouchers'
import { endRenewal } from './renewals'
import { changeVoucher } from './usedSessions'

const payerOf = (customer: string) => db.Clients.findOne({ 'subscriptionData.stripeCustomer': customer })

const boughtWith = (customer: string, invoice: string) =>
  (payerOf(customer)?.subscriptionData.sessionVouchers ?? []).filter(voucher => voucher.invoice === invoice)

/**
 * Returns how many of the sessions that were bought with a voucher are unused. Future bookings count as unused.
 * Sessions that were returned from an earlier voucher were not bought with this voucher, so they are ignored.
 */
const unusedOf = (voucher: SessionVoucher) => {
  const { sessions, returnedSessions = 0, redeemDates = [] } = voucher
  const booked = redeemDates.filter(({ sessionDate }) => sessionDate > now())
  return Number(sessions) - Math.max(0, usedOf(voucher) - booked.length - returnedSessions)
}
/** Returns the vouchers that were bought with an invoice and have sessions left. */
export const vouchersBoughtWith = (customer: string, invoice: string) =>
  boughtWith(customer, invoice)
    .filter(voucher => !isWithdrawn(voucher))
    .map(voucher => ({ name: voucher.name ?? '', left: unusedOf(voucher) }))
    .filter(({ left }) => left > 0)

/**
 * Returns the invoice for the present period of a subscription. Subscriptions in old data do not store the id of this
 * invoice. For them, returns the newest invoice that does not belong to another subscription.
 */
export function invoiceOfPeriod({ _id, invoice, customer }: CardSubscription) {
  const ofPlan = { customer, plan: { $ne: null }, subscription: { $in: [_id, null] } }
  return db.CardInvoices.findOne(invoice ?? ofPlan, { sort: { createdAt: -1 } })
}

/**
 * After a refund of the whole invoice, marks the product or the paid period as refunded, moves the vouchers that were
 * bought with the invoice to the history, and ends their renewals.
 */
export function afterRefund(customer: string, invoice: string) {
  const client = payerOf(customer)
  if (!client) return
  db.Clients.change(client._id, ({ subscriptionData }) => {
    const product = subscriptionData.purchasedAddons?.find(bought => bought.invoice === invoice)
    if (product) product.isPaidBack = true
  })
  for (const { id } of boughtWith(customer, invoice))
    changeVoucher(client._id, id, draft => void Object.assign(draft, { goToHistory: true, isPaidBack: true }))
  for (const { _id } of db.VoucherRenewals.find({ clientId: client._id, 'pack.invoice': invoice }))
    endRenewal(_id)
  const { status, stripeSubscription } = client.subscriptionData
  const subscription = db.CardSubscriptions.findOne(stripeSubscription ?? '')
  // A trial has no invoice, so the client's newest invoice belongs to an earlier plan.
  if (subscription && status !== 'trialing' && invoiceOfPeriod(subscription)?._id === invoice)
    db.CardSubscriptions.change(subscription._id, draft => (draft.isPaidBack = true))
  delayPlanVouchers(client)
}
