/**
 * Stores how vouchers are renewed (`VoucherRenewals`): on which day the client gets the next voucher, with which
 * content, and until when. `dueRenewals.ts` adds the vouchers on these days.
 */
import type { Client } from '@/both/contract/clients'
import type { RenewalRule, SessionVoucher } from '@/both/contract/vouchers'
import { randomId } from '@/both/ids'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { now } from '../../time/clock'
import { cancel, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { atLocal, dayIn } from '../../time/timeZones'
import { endBefore, endOf, zoneOfClient } from './expiry'
import type { SharedVoucherFields, VoucherRenewal } from '../../store/serverTables'

export const KIND = 'renewVoucher'

/** Adds a voucher at the beginning of the client's list, which is sorted from new to old. */
export function addVoucher(clientId: string, fields: Omit<SessionVoucher, 'id'>): SessionVoucher {
  const voucher = {
    ...fields,
    id: randomId(),
    consumedSessions: 0,
    visibleToClients: true,
    createdAt: now(),
    updatedAt: now(),
  }
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.sessionVouchers = [voucher, ...(subscriptionData.sessionVouchers ?? [])]
  })
  return voucher
}

/**
 * Adds the next voucher of a renewal. The new voucher can also pay for earlier sessions, back to the time when the
 * previous voucher came.
 */
export function addRenewed(
  { _id: renewalId, clientId, since = new Date(0) }: VoucherRenewal,
  at: Date,
  fields: Omit<SessionVoucher, 'id'>,
) {
  addVoucher(clientId, { ...fields, renewalId, renewsSince: since })
  db.VoucherRenewals.change(renewalId, draft => (draft.since = at))
}

type Renewing = Pick<VoucherRenewal, '_id' | 'renew' | 'nextDay' | 'until'>
/** Returns the fields that say when a voucher ends, and when its renewals end. */
export function renewalFields(
  { _id, renew, nextDay, until }: Renewing,
  zone: string,
): Partial<SessionVoucher> {
  let end = nextDay
  while (end < until) end = getNextVoucherRenewDate(renew, end).nextDate
  return { renew, renewalId: _id, renewsUntil: atLocal(end, 0, zone), ...endBefore(nextDay, zone) }
}

const setTimer = ({ _id, nextDay }: VoucherRenewal, zone: string) =>
  schedule({ kind: KIND, key: _id, at: atLocal(nextDay, 0, zone), payload: _id })

/** Stores a new renewal, and returns it. `pack`: the fields that all of its vouchers have in common. */
export function storeRenewal(
  { _id: clientId, subscriptionData: { professionalId: team } }: Client,
  pack: SharedVoucherFields,
  dates: Pick<VoucherRenewal, 'renew' | 'since' | 'nextDay' | 'until'>,
): VoucherRenewal {
  const renewal = { _id: randomId(), clientId, team, pack, ...dates }
  db.VoucherRenewals.insert(renewal)
  return renewal
}

/** Plans the renewals of a new voucher. Returns the fields of the voucher that depend on the renewals. */
export function setVoucherScheduleTask(
  clientId: string,
  sharedFields: SharedVoucherFields,
  renew: RenewalRule,
): Partial<SessionVoucher> {
  const client = db.Clients.findOne(clientId)!
  const zone = zoneOfClient(client)
  const { nextDate, until } = getNextVoucherRenewDate(renew, dayIn(zone))
  if (nextDate >= until) return endOf({ expirationDate: nextDate }, zone)
  const renewal = storeRenewal(client, sharedFields, { renew, since: now(), nextDay: nextDate, until })
  setTimer(renewal, zone)
  return renewalFields(renewal, zone)
}

/** Makes a renewal independent of its plan, so that the client still gets the vouchers after the end of the plan. */
export function renewByHand(renewalId: string) {
  const renewal = db.VoucherRenewals.findOne(renewalId)!
  const client = db.Clients.findOne(renewal.clientId)!
  db.VoucherRenewals.change(renewalId, ({ pack }) => delete pack.generatedBy)
  db.Clients.change(client._id, ({ subscriptionData: { sessionVouchers = [] } }) => {
    for (const voucher of sessionVouchers) if (voucher.renewalId === renewalId) delete voucher.generatedBy
  })
  moveRenewal(renewal, renewal.nextDay, zoneOfClient(client))
}

/** Ends a renewal permanently. The client keeps the existing vouchers. */
export function endRenewal(renewalId: string) {
  pauseRenewal(renewalId)
  db.VoucherRenewals.remove(renewalId)
}

/** Pauses a renewal. The client keeps the existing vouchers, but they no longer show that they are renewed. */
export function pauseRenewal(renewalId: string) {
  const renewal = db.VoucherRenewals.findOne(renewalId)
  cancel(KIND, renewalId)
  if (!renewal || !db.Clients.findOne(renewal.clientId)) return
  db.Clients.change(renewal.clientId, ({ subscriptionData }) => {
    for (const voucher of subscriptionData.sessionVouchers ?? []) {
      if (voucher.renewalId !== renewalId) continue
      delete voucher.renew
      delete voucher.renewsUntil
      voucher.expirationDate = voucher.endDay
    }
  })
}

export const removeRenewalsOf = (clientId: string) => {
  for (const { _id } of db.VoucherRenewals.find({ clientId })) {
    cancel(KIND, _id)
    db.VoucherRenewals.remove(_id)
  }
}

/** Sets the day of the next voucher. Without `zone`, the voucher only comes with the next payment. */
export function moveRenewal(renewal: VoucherRenewal, nextDay: string, zone: string | undefined) {
  db.VoucherRenewals.change(renewal._id, draft => (draft.nextDay = nextDay))
  if (zone) setTimer({ ...renewal, nextDay }, zone)
  else cancel(KIND, renewal._id)
}
