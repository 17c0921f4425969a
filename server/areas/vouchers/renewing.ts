import type { RenewalRule, SessionVoucher } from '@/both/contract/vouchers'
import { randomId } from '@/both/ids'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { now } from '../../time/clock'
import { cancel, onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { atLocal, dayIn } from '../../time/timeZones'
import { endBefore, endOf, zoneOfClient } from './ending'
import type { Pack, VoucherRenewal } from '../../store/serverTables'

const KIND = 'renewVoucher'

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
  const { nextDate, until: chosen } = getNextVoucherRenewDate(renew, dayIn(zone))
  const until = pack.generatedBy === 'SUBPLAN' && !renew.renewForNumber ? '9999-12-31' : chosen
  if (nextDate > until) return endOf({ expirationDate: nextDate }, zone)
  const team = client.subscriptionData.professionalId
  const renewal = { _id: randomId(), clientId, team, pack, renew, nextDay: nextDate, until }
  db.VoucherRenewals.insert(renewal)
  setTimer(renewal, zone)
  return { renew, renewalId: renewal._id, ...endBefore(nextDate, zone) }
}

/** The packs stay, and no longer say that they are renewed. */
export function endRenewal(renewalId: string) {
  const renewal = db.VoucherRenewals.findOne(renewalId)
  cancel(KIND, renewalId)
  db.VoucherRenewals.remove(renewalId)
  if (!renewal || !db.Clients.findOne(renewal.clientId)) return
  db.Clients.change(renewal.clientId, ({ subscriptionData }) => {
    for (const voucher of subscriptionData.sessionVouchers ?? []) {
      if (voucher.renewalId !== renewalId) continue
      delete voucher.renew
      delete voucher.renewalId
      voucher.expirationDate = voucher.endDay
    }
  })
}

/** What a plan gives is renewed for those alone who have the plan. */
export const endPlanRenewals = (clientId: string) => {
  for (const { _id } of db.VoucherRenewals.find({ clientId, 'pack.generatedBy': 'SUBPLAN' })) endRenewal(_id)
}

export const removeRenewalsOf = (clientId: string) => {
  for (const { _id } of db.VoucherRenewals.find({ clientId })) {
    cancel(KIND, _id)
    db.VoucherRenewals.remove(_id)
  }
}

onDue<string>(KIND, renewalId => {
  const renewal = db.VoucherRenewals.findOne(renewalId)
  const client = renewal && db.Clients.findOne(renewal.clientId)
  if (!client) return
  const { pack, renew, until } = renewal
  const zone = zoneOfClient(client)
  const today = dayIn(zone)
  // After a long stop, what nobody could have used any more is left out.
  const { nextDate: nextDay } = getNextVoucherRenewDate(renew, renewal.nextDay)
  if (nextDay <= today && nextDay <= until) {
    db.VoucherRenewals.change(renewalId, draft => (draft.nextDay = nextDay))
    return setTimer({ ...renewal, nextDay }, zone)
  }
  if (nextDay <= until) {
    db.VoucherRenewals.change(renewalId, draft => (draft.nextDay = nextDay))
    setTimer({ ...renewal, nextDay }, zone)
    addVoucher(client._id, { ...pack, renew, renewalId, ...endBefore(nextDay, zone) })
    return
  }
  endRenewal(renewalId)
  if (nextDay > today) addVoucher(client._id, { ...pack, ...endOf({ expirationDate: nextDay }, zone) })
})
