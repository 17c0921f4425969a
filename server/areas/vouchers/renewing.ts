import type { RenewalRule, SessionVoucher } from '@/both/contract/vouchers'
import { randomId } from '@/both/ids'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { now } from '../../time/clock'
import { cancel, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { atLocal, dayIn } from '../../time/timeZones'
import { endBefore, endOf, zoneOfClient } from './ending'
import type { Pack, VoucherRenewal } from '../../store/serverTables'

export const KIND = 'renewVoucher'

/** The newest stands first. */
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

/** What was left since the pack before it had come is paid by this one, and by no later one. */
export function addRenewed(
  { _id: renewalId, clientId, since = new Date(0) }: VoucherRenewal,
  at: Date,
  fields: Omit<SessionVoucher, 'id'>,
) {
  addVoucher(clientId, { ...fields, renewalId, renewsSince: since })
  db.VoucherRenewals.change(renewalId, draft => (draft.since = at))
}

type Renewing = Pick<VoucherRenewal, '_id' | 'renew' | 'nextDay' | 'until'>
/** What a pack tells that will be renewed. */
export function renewsBy({ _id, renew, nextDay, until }: Renewing, zone: string): Partial<SessionVoucher> {
  let end = nextDay
  while (end < until) end = getNextVoucherRenewDate(renew, end).nextDate
  return { renew, renewalId: _id, renewsUntil: atLocal(end, 0, zone), ...endBefore(nextDay, zone) }
}

const setTimer = ({ _id, nextDay }: VoucherRenewal, zone: string) =>
  schedule({ kind: KIND, key: _id, at: atLocal(nextDay, 0, zone), payload: _id })

/** Begins the renewals of a pack that is given now, and gives what the pack holds of them. */
export function setVoucherScheduleTask(
  clientId: string,
  pack: Pack,
  renew: RenewalRule,
): Partial<SessionVoucher> {
  const client = db.Clients.findOne(clientId)!
  const zone = zoneOfClient(client)
  const { nextDate, until } = getNextVoucherRenewDate(renew, dayIn(zone))
  if (nextDate >= until) return endOf({ expirationDate: nextDate }, zone)
  const team = client.subscriptionData.professionalId
  const renewal = { _id: randomId(), clientId, team, pack, renew, since: now(), nextDay: nextDate, until }
  db.VoucherRenewals.insert(renewal)
  setTimer(renewal, zone)
  return renewsBy(renewal, zone)
}

/** It is the client's own from now on, whatever becomes of the plan with which its first pack has come. */
export function renewByHand(renewalId: string) {
  const renewal = db.VoucherRenewals.findOne(renewalId)!
  const client = db.Clients.findOne(renewal.clientId)!
  db.VoucherRenewals.change(renewalId, ({ pack }) => delete pack.generatedBy)
  db.Clients.change(client._id, ({ subscriptionData: { sessionVouchers = [] } }) => {
    for (const voucher of sessionVouchers) if (voucher.renewalId === renewalId) delete voucher.generatedBy
  })
  moveRenewal(renewal, renewal.nextDay, zoneOfClient(client))
}

export function endRenewal(renewalId: string) {
  pauseRenewal(renewalId)
  db.VoucherRenewals.remove(renewalId)
}

/** The packs stay, and no longer say that they are renewed. */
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

/** The next pack comes on this day; without a zone, only with the next payment. */
export function moveRenewal(renewal: VoucherRenewal, nextDay: string, zone: string | undefined) {
  db.VoucherRenewals.change(renewal._id, draft => (draft.nextDay = nextDay))
  if (zone) setTimer({ ...renewal, nextDay }, zone)
  else cancel(KIND, renewal._id)
}
