import { holdsPlan } from '@/both/takingPlan'
import { renewByHand, tellNextPacks } from '../areas/vouchers'
import { db } from '../store/store'
import { now } from '../time/clock'

/** Sessions that were closed for bookings no longer said that they are paid with packs: whoever came next was in for free. */
export function chargeClosedSessions() {
  const isClosed = { public: { $ne: true }, useVoucher: { $ne: true }, removed: { $ne: true } }
  for (const { _id, participantsLog = [] } of db.LiveSessions.find({ ...isClosed, date: { $gt: now() } })) {
    if (
      !participantsLog.some(
        ({ canceled, voucherId, awaitsVoucher }) => !canceled && (voucherId || awaitsVoucher),
      )
    )
      continue
    db.LiveSessions.change(_id, session => (session.useVoucher = true))
  }
}

/** What a trainer had set to renew after its plan had ended was taken for the plan's, and never came. */
export function renewLeftOverPacks() {
  for (const { _id, clientId } of db.VoucherRenewals.find({ 'pack.generatedBy': 'SUBPLAN' })) {
    const client = db.Clients.findOne(clientId)
    const packs = client?.subscriptionData.sessionVouchers ?? []
    const isSet = packs.some(({ renewalId }) => renewalId === _id)
    if (client && isSet && !holdsPlan(client.subscriptionData, now())) renewByHand(_id)
  }
}

/** Whoever had changed to another plan was promised the packs of the former one. */
export function tellPacksOfPlans() {
  for (const { _id } of db.Clients.find({ 'subscriptionData.status': 'active' })) tellNextPacks(_id)
}
