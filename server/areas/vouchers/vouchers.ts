import { isRunningAt } from '@/both/clientSubscription'
import { isSame } from '@/both/edits'
import type { Client } from '@/both/contract/clients'
import type { SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { fullName } from '@/both/people'
import { contentOf, isUsedUp, leftOf, sharedFieldsOf } from '@/both/sessionVouchers'
import type { Caller } from '../../rights/caller'
import { applyChange, applyEdit } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { managedClient, professionalSide, teamMember, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { dayIn } from '../../time/timeZones'
import { copyOfType, copiesOfTypes } from '../session-types'
import { endOf, zoneOfClient } from './expiry'
import { giveVoucher } from './giveVoucher'
import { mailUsedSession } from './usedSessionMail'
import { renewPlanVouchers, startPlanVouchers } from './planVouchers'
import { endRenewal, setVoucherScheduleTask } from './renewals'
import { changeVoucher, returnSession, takeByHand } from './usedSessions'

export const methods = defineMethods({
  addSessionVoucherToClient(caller, clientId, content) {
    const client = managedClient(caller, clientId)
    const zone = zoneOfClient(client)
    refusePast(endOf(content, zone), zone)
    return giveVoucher(client._id, {
      ...content,
      categorySession: copiesOfTypes(caller, content.categorySession),
    })
  },
  updateVoucher(caller, { clientId, idVoucher, newVoucher, start, updateAll }) {
    const { client, voucher } = ownVoucher(caller, clientId, idVoucher)
    const before = { ...contentOf(voucher), name: voucher.name ?? '' }
    const content = applyEdit({ ...before }, start ?? before, newVoucher)
    if (leftOf({ ...voucher, sessions: content.sessions }) < 0) refuse('belowUsed')
    const isSameTypes = isSame(content.categorySession, before.categorySession)
    const categorySession = isSameTypes
      ? voucher.categorySession
      : copiesOfTypes(caller, content.categorySession)
    const sharedFields = { ...sharedFieldsOf(content), categorySession } as Pick<
      VoucherContent,
      'name' | 'sessions'
    >
    changeVoucher(clientId, idVoucher, draft => void Object.assign(draft, sharedFields))
    if (updateAll && voucher.renewalId && db.VoucherRenewals.findOne(voucher.renewalId))
      db.VoucherRenewals.change(voucher.renewalId, renewal => void Object.assign(renewal.pack, sharedFields))
    // The end of a voucher that is renewed depends on the renewal, and can't be edited.
    if (voucher.renew || isSame(endFieldsOf(content), endFieldsOf(before))) return
    const zone = zoneOfClient(client)
    const changeEnd = (end: Partial<SessionVoucher>) => {
      refusePast(end, zone)
      changeVoucher(clientId, idVoucher, draft => void Object.assign(draft, NO_END, end))
    }
    const { expirationDate, expirationDays } = content
    // Before the service starts, the days of the payments are unknown. So the voucher is renewed with the payments, not
    // on a chosen day. Otherwise, the client could get two vouchers for one payment.
    const renew = content.renew && { ...content.renew, ...(voucher.waits && { renewOn: undefined }) }
    if (voucher.waits || (renew && isRenewedByPlan(client, voucher))) {
      changeEnd({ ...endOf({ expirationDate }, zone), renew, expirationDays, waits: true })
      // Before the start of the service, the voucher keeps waiting.
      if (client.subscriptionData.planActive === false) return
      startPlanVouchers(clientId, now(), now())
      return renewPlanVouchers(clientId, now())
    }
    if (!renew) return changeEnd({ ...endOf(content, zone, voucher.createdAt), expirationDays })
    const generatedBy = voucher.generatedBy === 'SUBPLAN' ? undefined : voucher.generatedBy
    const pack = { ...sharedFields, generatedBy, sessionVoucherId: voucher.sessionVoucherId }
    changeEnd({ ...setVoucherScheduleTask(clientId, pack, renew), generatedBy })
  },
  redeemSessionVoucherToClient(caller, clientId, used, isTold) {
    const { client, voucher } = ownVoucher(caller, clientId, used.voucherId)
    if (isUsedUp(voucher)) refuse('voucherUsedUp')
    const own = professionalSide(caller)
    const isOwner = caller.role === 'professional'
    const by = isOwner && used.professionalId ? teamMember(teamOf(caller), used.professionalId) : own
    const sessionDate = new Date(used.sessionDate)
    takeByHand(caller, clientId, voucher, {
      sessionDate,
      comment: used.comment,
      professionalId: by._id,
      profName: fullName(by),
      ...(used.categorySession && { categorySession: copyOfType(caller, used.categorySession) }),
    })
    if (isTold) mailUsedSession(client, ownVoucher(caller, clientId, voucher.id).voucher, sessionDate)
  },
  editRedeemSessionVoucherToClient(caller, clientId, { voucherId, redeemId, change, start }) {
    const { voucher } = ownVoucher(caller, clientId, voucherId)
    const used = voucher.redeemDates?.find(({ id }) => id === redeemId) ?? refuse('sessionReturned')
    if (change === 'return') return void returnSession(clientId, voucherId, redeemId)
    const stored = { comment: used.comment ?? '', categorySession: used.categorySession?._id }
    const { comment, categorySession } = applyEdit(stored, start ?? stored, change)
    const type = categorySession ? copyOfType(caller, categorySession) : undefined
    changeVoucher(clientId, voucherId, draft => {
      Object.assign(
        draft.redeemDates!.find(({ id }) => id === redeemId)!,
        {
          comment,
          categorySession: type,
        },
      )
    })
  },
  updateVoucherExpirationDate(caller, clientId, voucherId, wanted, start) {
    const { client, voucher } = ownVoucher(caller, clientId, voucherId)
    if (voucher.renew) refuse('voucherRenews')
    const zone = zoneOfClient(client)
    const expirationDate = applyChange(voucher.endDay, start, wanted)
    const end = endOf({ expirationDate }, zone)
    refusePast(end, zone)
    changeVoucher(clientId, voucherId, draft => void Object.assign(draft, NO_END, end, USABLE_AGAIN))
  },
  updateVoucherSendHistory(caller, clientId, voucherId, goToHistory) {
    ownVoucher(caller, clientId, voucherId)
    changeVoucher(
      clientId,
      voucherId,
      draft => void Object.assign(draft, goToHistory ? { goToHistory } : USABLE_AGAIN),
    )
  },
  removeSessionVoucherToClient(caller, { clientId, voucherId }) {
    const { sessionVouchers = [] } = managedClient(caller, clientId).subscriptionData
    // The renewals only begin with the service. Without this voucher, the client would never get another one.
    if (sessionVouchers.some(({ id, waits, renew }) => id === voucherId && waits && renew))
      refuse('voucherNotStarted')
    remove(clientId, [voucherId])
  },
  removeVoucherTasks(caller, { clientId, voucherList }) {
    const { sessionVouchers = [] } = managedClient(caller, clientId).subscriptionData
    for (const { id, renewalId } of sessionVouchers) {
      if (renewalId && voucherList.includes(id)) endRenewal(renewalId)
    }
    remove(clientId, voucherList)
  },
})

export const publications = definePublications({
  /** The names of the products with which the client has got vouchers, including products that are no longer sold. */
  productsOfVouchers({ client }) {
    const vouchers = client?.subscriptionData.sessionVouchers ?? []
    const products = { _id: { $in: vouchers.flatMap(({ sessionVoucherId }) => sessionVoucherId ?? []) } }
    return {
      SubscriptionPlans: db.SubscriptionPlans.find(products, selectFields(['name'])),
      Addons: db.Addons.find(products, selectFields(['name'])),
    }
  },
})

/** The changes that make a voucher from the history usable again, even if it was refunded. */
const USABLE_AGAIN: Partial<SessionVoucher> = { goToHistory: undefined, isPaidBack: undefined }
const NO_END: Partial<SessionVoucher> = {
  expirationDate: undefined,
  expirationDays: undefined,
  endDay: undefined,
  endsAt: undefined,
}
const endFieldsOf = ({ renew, expirationDate, expirationDays }: VoucherContent) => [
  renew,
  expirationDate,
  expirationDays,
]

/**
 * Whether a voucher belongs to the client's running plan, which renews its vouchers with the payments. After the end of
 * the plan, the trainer can renew the voucher by hand. This is also possible if the client has bought the plan again, as
 * long as the new purchase is unpaid, in its trial, or waits for the start of the service.
 */
const isRenewedByPlan = ({ subscriptionData }: Client, { generatedBy, sessionVoucherId }: SessionVoucher) => {
  const { plan_id, planActive, status, cancel_at_period_end } = subscriptionData
  const hasBegun = planActive !== false && status !== 'trialing'
  const continues = hasBegun && isRunningAt(subscriptionData, now()) && !cancel_at_period_end
  return generatedBy === 'SUBPLAN' && continues && plan_id === sessionVoucherId
}

const ownVoucher = (caller: Caller, clientId: string, voucherId: string) => {
  const client = managedClient(caller, clientId)
  const voucher = client.subscriptionData.sessionVouchers?.find(({ id }) => id === voucherId)
  return { client, voucher: voucher ?? refuse('notFound') }
}

const refusePast = ({ endDay }: Partial<SessionVoucher>, zone: string) => {
  if (endDay && endDay <= dayIn(zone)) refuse('voucherEndsPast')
}

const remove = (clientId: string, voucherIds: readonly string[]) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.sessionVouchers = subscriptionData.sessionVouchers?.filter(
      ({ id }) => !voucherIds.includes(id),
    )
  })
