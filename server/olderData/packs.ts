/**
 * Completes vouchers and their renewals, which earlier versions have stored.
 */
import type { Client } from '@/both/contract/clients'
import { day } from '@/both/contract/define'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { daysAfter } from '@/both/days'
import { randomId } from '@/both/ids'
import { hasSubscription } from '@/both/subscribeRules'
import { renewByHand, createMissingRenewal, storeNextVouchers, zoneOfClient } from '../areas/vouchers'
import { db } from '../store/store'
import { now } from '../time/clock'
import { atLocal, dayIn } from '../time/timeZones'

/**
 * Restores the setting that a session is paid with vouchers. Sessions had lost it when they were closed for bookings,
 * so that new participants paid nothing.
 */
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

/**
 * Separates vouchers from their plan if a trainer has set them to renew after the plan had ended. Before, they were
 * treated like vouchers of the plan, and never renewed.
 */
export function renewLeftOverPacks() {
  for (const { _id, clientId } of db.VoucherRenewals.find({ 'pack.generatedBy': 'SUBPLAN' })) {
    const client = db.Clients.findOne(clientId)
    const packs = client?.subscriptionData.sessionVouchers ?? []
    const isSet = packs.some(({ renewalId }) => renewalId === _id)
    if (client && isSet && !hasSubscription(client.subscriptionData, now())) renewByHand(_id)
  }
}

/**
 * Stores when the latest voucher of each renewal came. Earlier versions stored when the first one came, so that each
 * new voucher paid for all unpaid sessions since the first one.
 */
export function noteLastPacks() {
  for (const { _id, clientId } of db.VoucherRenewals.find()) {
    const packs = db.Clients.findOne(clientId)?.subscriptionData.sessionVouchers ?? []
    const since = packs.find(({ renewalId }) => renewalId === _id)?.createdAt
    if (since) db.VoucherRenewals.change(_id, draft => void (draft.since = since))
  }
}

/** Updates the coming vouchers of clients who had changed to another plan. They still saw those of the former one. */
export function tellPacksOfPlans() {
  for (const { _id } of db.Clients.find({ 'subscriptionData.status': 'active' })) storeNextVouchers(_id)
}

/**
 * Returns the end of a voucher. `expirationDate` is the last day that was chosen, which counts in the client's time
 * zone.
 */
function endOfPack({ endDay, expirationDate, renew }: SessionVoucher, zone: string) {
  const chosen = expirationDate instanceof Date ? dayIn(zone, expirationDate) : expirationDate
  if (endDay || !day.safeParse(chosen).success) return undefined
  const end = renew ? daysAfter(chosen!, 1) : chosen!
  return { endDay: end, endsAt: atLocal(end, 0, zone) }
}

const isOver = ({ generatedBy }: SessionVoucher, { subscriptionData }: Client) =>
  generatedBy === 'SUBPLAN' && !hasSubscription(subscriptionData, now())
const isRule = ({ renew }: SessionVoucher) =>
  Number(renew?.renewEveryNumber) >= 1 && ['weeks', 'months'].includes(renew!.renewPeriod)

/**
 * Adds the end to vouchers, and an id to used sessions. Plans the renewals of vouchers that have a rule but no renewal.
 */
export function completePacks() {
  for (const { _id } of db.Clients.find({ 'subscriptionData.sessionVouchers.id': { $ne: null } })) {
    db.Clients.change(_id, client => {
      const zone = zoneOfClient(client)
      for (const voucher of client.subscriptionData.sessionVouchers!) {
        Object.assign(voucher, endOfPack(voucher, zone))
        for (const use of voucher.redeemDates ?? []) use.id ??= randomId()
      }
    })
    const client = db.Clients.findOne(_id)!
    const known = new Set<string>()
    for (const voucher of client.subscriptionData.sessionVouchers!) {
      const kind = `${voucher.sessionVoucherId} ${voucher.name}`
      // The list begins with the newest voucher.
      const isNewest = !known.has(kind)
      known.add(kind)
      // If even the newest voucher has ended, the renewals had ended, too.
      const isLast = isNewest && !!voucher.endDay && voucher.endDay >= dayIn(zoneOfClient(client))
      if (isLast && isRule(voucher) && !voucher.renewalId && !isOver(voucher, client))
        createMissingRenewal(client, voucher)
    }
  }
}
