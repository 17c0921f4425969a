import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { addDays } from '@/core/helpers/days'
import { setNow } from '../../time/clock'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { runDueWork } from '../../work/dueWork'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(async () => {
  setNow(null)
  await server.stop()
})

const ANNA = clientId(7)
const vouchers = () => db.Clients.findOne(ANNA)!.subscriptionData.sessionVouchers!
const on = (moment: string) => {
  setNow(new Date(moment))
  runDueWork()
}
beforeEach(() => {
  on('2027-01-20T10:00Z')
  transaction(() => db.Clients.change(ANNA, client => (client.subscriptionData.sessionVouchers = [])))
})

const give = (content: Partial<VoucherContent> = {}) =>
  server.owner.call('addSessionVoucherToClient', ANNA, { name: 'Diez', sessions: '10', ...content })
const MONTHLY = { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '5' } as const
const edit = (idVoucher: string, newVoucher: VoucherContent, updateAll = false) =>
  server.owner.call('updateVoucher', { clientId: ANNA, idVoucher, newVoucher, updateAll })
const use = (voucherId: string, more = {}) =>
  server.owner.call(
    'redeemSessionVoucherToClient',
    ANNA,
    { voucherId, sessionDate: '2027-01-19', comment: 'Bien', ...more },
    false,
  )

it('gives vouchers that expire in the time zone of the client, and lists the newest first', async () => {
  const { createdAt } = await give({ expirationDays: '30' })
  await give({ expirationDate: '2027-02-01' })
  await give()
  expect(vouchers()).toMatchObject([
    { consumedSessions: 0 },
    { expirationDate: '2027-02-01', endsAt: new Date('2027-01-31T23:00Z') },
    { expirationDate: expect.any(Date), expirationDays: '30', endDay: '2027-02-19' },
  ])
  // The two times can differ by some milliseconds.
  expect(Math.abs(Number(vouchers()[2]!.expirationDate) - Number(addDays(createdAt!, 30)))).toBeLessThan(1000)
  expect(vouchers()[0]).not.toHaveProperty('endsAt')
  expect(await codeOf(give({ expirationDate: '2027-01-20' }))).toBe('voucherEndsPast')
})

it('adds a new voucher at each renewal until the last one, even if the previous voucher was deleted', async () => {
  const first = await give({ renew: { ...MONTHLY, renewForNumber: '3', renewForPeriod: 'months' } })
  expect(first.expirationDate).toEqual(new Date('2027-02-04T22:59:59.999Z'))
  await edit(first.id, { name: 'Ocho', sessions: '8' }, true)
  await edit(first.id, { name: 'Solo este', sessions: '9' })
  expect(vouchers()).toMatchObject([{ name: 'Solo este', renew: MONTHLY, endDay: '2027-02-05' }])
  await server.owner.call('removeSessionVoucherToClient', { clientId: ANNA, voucherId: first.id })

  on('2027-02-04T22:50Z')
  expect(vouchers()).toEqual([])
  on('2027-02-04T23:00Z')
  expect(vouchers()).toMatchObject([{ name: 'Ocho', sessions: '8', consumedSessions: 0, renew: MONTHLY }])
  // After the server was stopped for a month, vouchers that have already expired are left out.
  on('2027-04-10T10:00Z')
  expect(vouchers().map(({ renew, expirationDate }) => [renew, expirationDate])).toEqual([
    [undefined, '2027-05-05'],
    [undefined, '2027-03-05'],
  ])
  on('2027-07-01T10:00Z')
  expect(vouchers()).toHaveLength(2)
})

it('gives three vouchers for three months, even if the first one is given on the day of renewal', async () => {
  on('2027-01-05T10:00Z')
  await give({ renew: { ...MONTHLY, renewForNumber: '3', renewForPeriod: 'months' } })
  for (const day of ['2027-02-05', '2027-03-05', '2027-04-05', '2027-05-05']) on(`${day}T10:00Z`)
  expect(vouchers().map(({ endDay }) => endDay)).toEqual(['2027-04-05', '2027-03-05', '2027-02-05'])
})

it('lets the trainer renew a voucher whose plan has ended', async () => {
  const left = { id: 'left', name: 'Del plan', sessions: '4', generatedBy: 'SUBPLAN' } as const
  transaction(() =>
    db.Clients.change(ANNA, ({ subscriptionData }) => {
      subscriptionData.sessionVouchers = [{ ...left, sessionVoucherId: 'former' }]
    }),
  )
  await edit('left', { name: 'Del plan', sessions: '4', renew: MONTHLY })
  on('2027-02-05T10:00Z')
  expect(vouchers()).toMatchObject([{ endDay: '2027-03-05', renew: MONTHLY }, { endDay: '2027-02-05' }])
  const voucherList = vouchers().map(({ id }) => id)
  await server.owner.call('removeVoucherTasks', { clientId: ANNA, voucherList })
})

it('lets the plan count the days of an edited voucher, and renew it with the payments', async () => {
  const { plan_id, stripeSubscription } = db.Clients.findOne(ANNA)!.subscriptionData
  const ofPlan = {
    name: 'Del plan',
    sessions: '4',
    generatedBy: 'SUBPLAN',
    sessionVoucherId: plan_id,
  } as const
  const storeData = (planActive: boolean, voucher: Partial<SessionVoucher>) =>
    transaction(() =>
      db.Clients.change(ANNA, ({ subscriptionData }) => {
        Object.assign(subscriptionData, {
          planActive,
          sessionVouchers: [{ ...ofPlan, id: 'bought', ...voucher }],
        })
      }),
    )
  storeData(false, { expirationDays: '30', waits: true })
  await edit('bought', { name: 'Del plan', sessions: '4', expirationDays: '40' })
  expect(vouchers()[0]).not.toHaveProperty('endDay')
  await edit('bought', { name: 'Del plan', sessions: '4', renew: MONTHLY })
  expect(db.VoucherRenewals.count({ clientId: ANNA })).toBe(0)

  const { paidUntil } = db.CardSubscriptions.findOne(stripeSubscription!)!
  on(addDays(paidUntil, -7).toISOString())
  storeData(true, {})
  const renew = {
    renewEveryNumber: '1',
    renewPeriod: 'weeks',
    renewOn: String(paidUntil.getUTCDay()),
  } as const
  await edit('bought', { name: 'Del plan', sessions: '4', renew })
  on(new Date(+paidUntil - 1000).toISOString())
  expect(vouchers()).toHaveLength(1)
  on(paidUntil.toISOString())
  expect(vouchers()).toHaveLength(2)
})

it('ends the renewals only when the trainer chooses that', async () => {
  const { id } = await give({ renew: MONTHLY })
  on('2027-02-06T10:00Z')
  await server.owner.call('updateVoucherSendHistory', ANNA, id, true)
  await server.owner.call('removeVoucherTasks', { clientId: ANNA, voucherList: [id] })
  expect(vouchers()).toMatchObject([{ expirationDate: '2027-03-05', consumedSessions: 0 }])
  expect(vouchers()[0]).not.toHaveProperty('renew')
  on('2027-03-06T10:00Z')
  expect(vouchers()).toHaveLength(1)
})

it('clears the fields that an edit has cleared, and refuses fewer sessions than were used', async () => {
  const categorySession = [{ _id: sessionTypeId(1), name: 'Yoga' }]
  const { id } = await give({ expirationDate: '2027-02-01', categorySession })
  for (const _ of [1, 2]) await use(id)
  expect(await codeOf(edit(id, { name: 'Diez', sessions: '1' }))).toBe('belowUsed')
  await edit(id, { name: 'Dos', sessions: '2', expirationDays: '60' })
  expect(vouchers()[0]).toMatchObject({ expirationDays: '60', endDay: '2027-03-21' })
  expect(vouchers()[0]!.categorySession).toBeUndefined()
  await edit(id, { name: 'Dos', sessions: '2' })
  expect(vouchers()[0]).toMatchObject({ name: 'Dos', consumedSessions: 2 })
  expect(vouchers()[0]).not.toHaveProperty('endsAt')
  expect(await codeOf(use(id))).toBe('voucherUsedUp')
})

it('stores who held a used session, and lets the trainer correct it or give it back once', async () => {
  const { id } = await give()
  await use(id, { professionalId: COLLABORATORS[0] })
  await use(id, { categorySession: sessionTypeId(2) })
  const [first, second] = vouchers()[0]!.redeemDates!
  expect([first, second]).toMatchObject([
    { professionalId: COLLABORATORS[0], sessionDate: new Date('2027-01-19T00:00Z') },
    { professionalId: PROFESSIONAL, categorySession: { _id: sessionTypeId(2) } },
  ])
  const change = (redeemId: string, how: 'return' | { comment: string }) =>
    server.owner.call('editRedeemSessionVoucherToClient', ANNA, { voucherId: id, redeemId, change: how })
  await change(second!.id, { comment: 'Mejor' })
  await change(first!.id, 'return')
  expect(await codeOf(change(first!.id, 'return'))).toBe('sessionReturned')
  expect(vouchers()).toMatchObject([
    {
      consumedSessions: 1,
      redeemDates: [{ id: second!.id, comment: 'Mejor', professionalId: PROFESSIONAL }],
    },
  ])
})

it('lists booked sessions in the voucher, and gives each back only once', async () => {
  const { id } = await give({ sessions: '2' })
  const session = db.LiveSessions.findOne({ owner: PROFESSIONAL, useVoucher: true, removed: { $ne: true } })!
  const sessionId = transaction(() =>
    db.LiveSessions.insert({
      ...session,
      _id: 'paid',
      date: new Date('2027-02-01T17:00Z'),
      participants: [],
    }),
  )
  await server.owner.call('addLiveSessionClient', sessionId, ANNA)
  const [used] = vouchers()[0]!.redeemDates!
  expect(used).toMatchObject({ comment: session.title, sessionDate: new Date('2027-02-01') })
  // The client moves to a time zone where it was already the next day, and the session is renamed.
  transaction(() => {
    const { userId } = db.Clients.findOne(ANNA)!
    db.Activity.insert({
      ...db.Activity.findOne()!,
      _id: 'far',
      userId: userId!,
      timeZone: 'Pacific/Auckland',
    })
  })
  await server.owner.call('editMeeting', { _liveSessionId: sessionId, _title: 'Fuerza' })
  expect(vouchers()[0]!.redeemDates![0]!.sessionDate).toEqual(new Date('2027-02-01'))
  transaction(() => db.Activity.remove('far'))
  await use(id)
  const back = { voucherId: id, redeemId: used!.id, change: 'return' as const }
  await server.owner.call('editRedeemSessionVoucherToClient', ANNA, back)
  await server.owner.call('cancelLiveSessionClientVoucher', sessionId, ANNA)
  expect(vouchers()).toMatchObject([{ consumedSessions: 1, redeemDates: [{ comment: 'Bien' }] }])
})
