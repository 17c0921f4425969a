/** Completes the vouchers and renewals that earlier versions of the application have stored. */
import { hasSubscription } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { day } from '@/both/contract/define'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { daysAfter } from '@/both/days'
import { randomId } from '@/both/ids'
import { renewByHand, createMissingRenewal, storeNextVouchers, zoneOfClient } from '../areas/vouchers'
import { db } from '../store/store'
import { now } from '../time/clock'
import { atLocal, dayIn } from '../time/timeZones'

/**
 * Sets `useVoucher` again for sessions that participants pay with vouchers. Earlier versions of the application removed
 * this field when a session was closed for bookings, so that new participants paid nothing.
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
 * Corrects renewals that a trainer has added to a voucher after the client's plan had ended. Earlier versions of the
 * application still treated such a renewal as part of the plan, and never gave the client new vouchers.
 */
export function renewLeftOverVouchers() {
  for (const { _id, clientId } of db.VoucherRenewals.find({ 'pack.generatedBy': 'SUBPLAN' })) {
    const client = db.Clients.findOne(clientId)
    const vouchers = client?.subscriptionData.sessionVouchers ?? []
    const isSet = vouchers.some(({ renewalId }) => renewalId === _id)
    if (client && isSet && !hasSubscription(client.subscriptionData, now())) renewByHand(_id)
  }
}

/**
 * Stores when the client got the latest voucher of each renewal. Earlier versions of the application stored the date of
 * the first voucher, so each new voucher paid for all unpaid sessions since that date.
 */
export function storeLastVoucherDates() {
  for (const { _id, clientId } of db.VoucherRenewals.find()) {
    const vouchers = db.Clients.findOne(clientId)?.subscriptionData.sessionVouchers ?? []
    const since = vouchers.find(({ renewalId }) => renewalId === _id)?.createdAt
    if (since) db.VoucherRenewals.change(_id, draft => void (draft.since = since))
  }
}

/**
 * Updates the information about clients' next vouchers. After a change to another plan, clients still saw the vouchers
 * of the former plan.
 */
export function updateNextVouchers() {
  for (const { _id } of db.Clients.find({ 'subscriptionData.status': 'active' })) storeNextVouchers(_id)
}

/**
 * Returns the end of a voucher: the day, and the moment in the client's time zone. Undefined if the end is already
 * stored, or if the voucher never ends.
 */
function endOfVoucher({ endDay, expirationDate, renew }: SessionVoucher, zone: string) {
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
 * Adds the missing end to vouchers, and missing ids to the used sessions of vouchers. Also creates the missing renewals
 * of vouchers with a renewal rule.
 */
export function completeVouchers() {
  for (const { _id } of db.Clients.find({ 'subscriptionData.sessionVouchers.id': { $ne: null } })) {
    db.Clients.change(_id, client => {
      const zone = zoneOfClient(client)
      for (const voucher of client.subscriptionData.sessionVouchers!) {
        Object.assign(voucher, endOfVoucher(voucher, zone))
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
      // Only the newest voucher of a kind can be renewed, and only if it has not ended yet.
      const isLast = isNewest && !!voucher.endDay && voucher.endDay >= dayIn(zoneOfClient(client))
      if (isLast && isRule(voucher) && !voucher.renewalId && !isOver(voucher, client))
        createMissingRenewal(client, voucher)
    }
  }
}
