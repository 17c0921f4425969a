import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { MethodArgs } from '@/both/contract'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { VoucherContent } from '@/both/contract/vouchers'
import { isSameRenewal, isUsable, usedOf, voucherEnds } from '@/both/sessionVouchers'
import { createRandom } from '@/both/testing'
import { now, setNow } from '../../time/clock'
import { CLIENT, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { at } from '../../testingPlans'
import { withdrawPacks } from '../vouchers'
import { unpaidDates } from './unpaid'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(async () => {
  setNow(null)
  await server.stop()
})

const HOUR = 3_600_000
const DAY = 24 * HOUR
const inDays = (days: number) => new Date(+now() + days * DAY)
const held = () => db.Clients.findOne(CLIENT)!.subscriptionData.sessionVouchers ?? []
const packWith = (name: string) => held().find(voucher => voucher.name === name)!
const sessions = () => db.LiveSessions.find({ 'participantsLog.clientId': CLIENT })

beforeEach(() => {
  at('2027-01-10T10:00:00Z')
  transaction(() => {
    for (const { _id } of db.LiveSessions.find()) db.LiveSessions.remove(_id)
    for (const { _id } of db.VoucherRenewals.find()) db.VoucherRenewals.remove(_id)
    db.Clients.change(CLIENT, ({ subscriptionData }) => {
      subscriptionData.sessionVouchers = []
      subscriptionData.stripeCustomer = 'payer'
    })
    db.Professionals.change(PROFESSIONAL, professional => {
      professional.bookingPreferences = { limitTimeToCancel: true, minutesLimitCancel: 24 * 60 }
    })
  })
})

const { give, remove, bringBack, hide, refund, add, book, takeOut, tick, close, move, callOff } = {
  give: (name: string, content: Partial<VoucherContent> = {}) =>
    server.owner.call('addSessionVoucherToClient', CLIENT, { name, sessions: '10', ...content }),
  remove: (name: string) =>
    server.owner.call('removeSessionVoucherToClient', { clientId: CLIENT, voucherId: packWith(name).id }),
  hide: (name: string) => server.owner.call('updateVoucherSendHistory', CLIENT, packWith(name).id, true),
  bringBack: (name: string) =>
    server.owner.call('updateVoucherSendHistory', CLIENT, packWith(name).id, false),
  refund: async (name: string) =>
    transaction(() => {
      db.Clients.change(CLIENT, ({ subscriptionData }) => {
        subscriptionData.sessionVouchers!.find(voucher => voucher.name === name)!.invoice = 'invoice'
      })
      withdrawPacks('payer', 'invoice')
    }),
  /** Creates a session with the client. */
  add: (days: number, more: Partial<MethodArgs<'createMeeting'>[0]['_liveSessionPayload']> = {}) =>
    server.owner.call('createMeeting', {
      _tagsSelected: 'public',
      _dateForCalEvent: inDays(days),
      _dateTime: inDays(days),
      _liveSessionPayload: {
        ...{ title: `in ${days} days`, duration: 60, sessionType: 'face2face', participants: [CLIENT] },
        ...{ categorySession: { _id: sessionTypeId(0) }, public: true, useVoucher: true, ...more },
      },
    }),
  book: (id: string) => server.owner.call('addLiveSessionClient', id, CLIENT),
  takeOut: (id: string) => server.owner.call('cancelLiveSessionClientVoucher', id, CLIENT),
  tick: (id: string, _useVoucher: boolean) =>
    server.owner.call('editMeeting', { _liveSessionId: id, _useVoucher }),
  /**
   * Closes a session for bookings as pages of older versions do: they also clear its limit and whether it takes
   * vouchers.
   */
  close: (id: string) =>
    server.owner.call('editMeeting', {
      ...{ _liveSessionId: id, _sessionIsPublic: false, _sessionLimit: '', _useVoucher: false },
    }),
  move: (id: string, days: number) =>
    server.owner.call('editMeetingDate', { _liveSessionId: id, _dateTime: inDays(days) }),
  callOff: (id: string) => server.owner.call('deleteMeeting', id),
}
const choose = (liveSessionId: string, name: string) =>
  server.client.call('addNewParticipantLiveSession', {
    ...{ liveSessionId, clientId: CLIENT, selectedVoucher: packWith(name).id },
  })
/** Books a session that begins so soon that it is too late to cancel for free. */
const bookSoon = async (name: string) => {
  const id = await add(0.5, { participants: [] })
  await choose(id, name)
  return id
}
const leave = (id: string, isInTime: boolean) =>
  server.client.call('removeParticipantLiveSession', id, CLIENT, false, isInTime)
const handBack = (name: string) =>
  server.owner.call('editRedeemSessionVoucherToClient', CLIENT, {
    ...{ voucherId: packWith(name).id, redeemId: packWith(name).redeemDates![0]!.id, change: 'return' },
  })

/** Returns the name of the voucher that pays for the client's place, or another word for the state of the place. */
const payerOf = ({ participants, participantsLog }: LiveSession) => {
  const booking = participantsLog!.find(({ clientId }) => clientId === CLIENT)!
  const { voucherId, awaitsVoucher, lateVoucherId } = booking
  if (!participants!.includes(CLIENT)) return lateVoucherId ? 'late' : 'left'
  if (voucherId) return held().find(({ id }) => id === voucherId)?.name ?? 'a deleted voucher'
  return awaitsVoucher ? 'waits' : 'free'
}

const MONTHLY = { renew: { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '15' } } as const

it.each<[string, () => Promise<unknown>, places: string[], used: Record<string, number>]>([
  [
    'pays for places that were booked before the voucher was given, the earliest session first',
    async () => {
      for (const days of [9, 3, 6]) await add(days)
      await give('two', { sessions: '2' })
    },
    ['waits', 'two', 'two'],
    { two: 2 },
  ],
  [
    'charges present participants when a session begins to take vouchers',
    async () => {
      await give('ten')
      await tick(await add(3, { useVoucher: false }), true)
    },
    ['ten'],
    { ten: 1 },
  ],
  [
    'charges nobody after a session has ceased to take vouchers, but does if it is only closed for bookings',
    async () => {
      const [open, closed] = [await add(3), await add(4)]
      await tick(open, false)
      await close(closed)
      await give('ten')
    },
    ['free', 'ten'],
    { ten: 1 },
  ],
  [
    'keeps a payment when the voucher is moved to the history, or the session is moved or closed',
    async () => {
      await give('ten', { expirationDate: '2027-01-20' })
      const [moved, closed] = [await add(3), await add(4)]
      await hide('ten')
      await move(moved, 40)
      await close(closed)
      await give('other')
    },
    ['ten', 'ten'],
    { ten: 2, other: 0 },
  ],
  [
    'pays future sessions with the new voucher when the old one is deleted, and keeps past ones paid',
    async () => {
      await give('wrong')
      for (const days of [1, 5]) await add(days)
      at('2027-01-12T10:00:00Z')
      await remove('wrong')
      await give('right')
    },
    ['a deleted voucher', 'right'],
    { right: 1 },
  ],
  [
    'pays with a voucher that is taken out of the history',
    async () => {
      await give('ten')
      await hide('ten')
      await add(3)
      await bringBack('ten')
    },
    ['ten'],
    { ten: 1 },
  ],
  [
    'does not pay for sessions that were over before the first voucher was given',
    async () => {
      for (const days of [1, 2, 9]) await add(days)
      at('2027-01-14T10:00:00Z')
      await give('ten')
    },
    ['waits', 'waits', 'ten'],
    { ten: 1 },
  ],
  [
    'pays for past sessions with the next voucher, if they were held since the previous one was given',
    async () => {
      await add(1)
      at('2027-01-12T10:00:00Z')
      await give('month', { sessions: '1', ...MONTHLY })
      for (const days of [1, 2]) await add(days)
      at('2027-02-16T10:00:00Z')
    },
    ['waits', 'month', 'month'],
    { month: 1 },
  ],
  [
    'uses each renewed voucher only for sessions since the previous one was given',
    async () => {
      await give('month', { sessions: '1', ...MONTHLY })
      for (const days of [1, 2, 3, 70]) await add(days)
      at('2027-02-16T10:00:00Z')
      at('2027-03-16T10:00:00Z')
    },
    ['month', 'month', 'waits', 'month'],
    { month: 1 },
  ],
  [
    'pays for a client who is added to a past session, if the voucher existed on its date',
    async () => {
      await give('ten')
      at('2027-01-12T10:00:00Z')
      await add(-1)
      await add(-4)
    },
    ['ten', 'waits'],
    { ten: 1 },
  ],
  [
    'ends the payments of future sessions when the voucher is refunded, even if all its sessions are booked',
    async () => {
      await give('paid', { sessions: '2' })
      const [held, coming] = [await add(1), await add(5)]
      at('2027-01-12T10:00:00Z')
      await refund('paid')
      expect([payerOf(db.LiveSessions.findOne(held)!), usedOf(packWith('paid'))]).toEqual(['paid', 1])
      await takeOut(coming)
      await book(coming)
    },
    ['paid', 'waits'],
    { paid: 1 },
  ],
  [
    'charges nothing for a place after the trainer has given its session back to the voucher',
    async () => {
      await give('ten')
      await add(3)
      await handBack('ten')
      await give('other')
    },
    ['free'],
    { ten: 0, other: 0 },
  ],
  [
    'gives the used session back to a client who cancelled too late, if the session is deleted',
    async () => {
      await give('ten')
      const id = await bookSoon('ten')
      await leave(id, false)
      expect(usedOf(packWith('ten'))).toBe(1)
      await callOff(id)
    },
    ['left'],
    { ten: 0 },
  ],
  [
    'uses no second session when a late cancellation is undone',
    async () => {
      await give('ten')
      const id = await bookSoon('ten')
      await leave(id, false)
      await server.owner.call('addLiveSessionClient', id, CLIENT, 'undo')
    },
    ['ten'],
    { ten: 1 },
  ],
])('%s', async (_what, live, places, used) => {
  await live()
  expect(sessions().map(payerOf)).toEqual(places)
  expect(
    Object.fromEntries(
      held()
        .map(pack => [pack.name, usedOf(pack)])
        .toReversed(),
    ),
  ).toEqual(used)
})

it.each([
  ['week', 'fortnight'],
  ['fortnight', 'week'],
] as const)('pays as announced with vouchers that are renewed at the same time: %s, %s', async (...names) => {
  const every = (renewEveryNumber: string) =>
    ({ renewEveryNumber, renewPeriod: 'weeks', renewOn: '1' }) as const
  const [one, other] = [0, 1].map(number => ({ _id: sessionTypeId(number), name: '' }))
  const contents = {
    week: { sessions: '1', renew: every('1'), categorySession: [one!] },
    fortnight: { sessions: '1', renew: every('2') },
  }
  for (const name of names) await give(name, contents[name])
  await add(16, { categorySession: one! })
  await add(17, { categorySession: other! })
  expect(unpaidDates(CLIENT)).toEqual([])
  at('2027-01-19T10:00:00Z')
  at('2027-01-25T10:00:00Z')
  expect(sessions().map(payerOf)).toEqual(['week', 'fortnight'])
})

it('checks all dates of a series at once, and returns how many of them the voucher can pay', async () => {
  await give('four', { sessions: '4' })
  const asked = { participants: [CLIENT], categorySession: { _id: sessionTypeId(0) } }
  const askFor = async (days: number[], more = {}) => {
    const [date, ...dates] = days.map(inDays)
    const {
      count,
      dates: all,
      left,
    } = await server.owner.call('clientsWithoutVoucher', {
      ...{ ...asked, date: date!, dates },
      ...more,
    })
    return [count, all, left]
  }
  expect(await askFor([1, 8, 15, 22])).toEqual([0, 4, []])
  expect(await askFor([1, 8, 15, 22, 29])).toEqual([1, 5, [4]])
  const ids = [await add(2), await add(9), await add(16)]
  expect(await askFor([1, 8])).toEqual([1, 2, [1]])
  // The participant of a stored session does not need another voucher for it, but needs one for a copy.
  const _id = ids[0]!
  expect(await askFor([2], { _id })).toEqual([0, 1, []])
  await add(20)
  expect(await askFor([30], { _id, forCopy: true })).toEqual([1, 1, [0]])
})

it('shows the trainer clients with unpaid places until a voucher pays', async () => {
  const { owner } = server
  const shown = async () => {
    const ends = [
      await owner.subscribe('unpaidSessionsOf', CLIENT),
      await owner.subscribe('allClientsToDashboardPT', 'unpaid', 10),
      await owner.subscribe('clientsWithUnpaidPlace', beyond, [CLIENT]),
    ]
    const found = [...owner.documents('LiveSessions'), ...owner.documents('Clients')].map(({ _id }) => _id)
    ends.forEach(end => end())
    return found
  }
  const { id } = await give('month', { sessions: '1', ...MONTHLY })
  const beyond = await add(50)
  await add(51, { useVoucher: false })
  // The next voucher will pay for the session in 50 days.
  expect(await shown()).toEqual([])
  await server.owner.call('removeVoucherTasks', { clientId: CLIENT, voucherList: [id] })
  expect(await shown()).toEqual([beyond, CLIENT, CLIENT])
  await give('ten')
  expect(await shown()).toEqual([])
})

it('lets collaborators change past sessions only with the permissions for it', async () => {
  const [own] = COLLABORATORS
  const allow = (colab: object) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences = {} }) => {
        preferences.colab = { ...preferences.colab, ...colab }
      }),
    )
  await give('ten')
  const [held, free] = [await add(1), await add(1, { useVoucher: false })]
  transaction(() => [held, free].forEach(id => db.LiveSessions.change(id, draft => (draft.owner = own!))))
  at('2027-01-12T10:00:00Z')
  const { collaborator } = server
  const moveOn = (id: string) =>
    codeOf(collaborator.call('editMeetingDate', { _liveSessionId: id, _dateTime: inDays(2) }))
  const leaveOut = (id: string) => codeOf(collaborator.call('cancelLiveSessionClientVoucher', id, CLIENT))
  allow({ accessSessions: false, accessPlanAndProducts: false })
  expect([await moveOn(free), await leaveOut(held)]).toEqual(['notAllowed', 'notAllowed'])
  allow({ accessSessions: true })
  expect([await moveOn(held), await moveOn(free)]).toEqual(['notAllowed', 'done'])
  allow({ accessSessions: false })
  // Changes of future sessions need neither permission.
  expect([await moveOn(free), await leaveOut(free)]).toEqual(['done', 'done'])
  expect(usedOf(packWith('ten'))).toBe(1)
  allow({ accessPlanAndProducts: true })
  expect(await leaveOut(held)).toBe('done')
  expect(usedOf(packWith('ten'))).toBe(0)
})

it.each(Array.from({ length: 40 }, (_, life) => life))(
  'pays each place with one session, and lets none wait that a voucher can pay (random steps, seed %i)',
  async life => {
    const roll = createRandom(life)
    const any = <T>(things: readonly T[]) => things[roll(things.length)]!
    const aSession = () => any(db.LiveSessions.find({ removed: { $ne: true } }))._id
    const aPack = () => any(held()).name!
    let packs = 0
    const deeds = {
      give: () => give(`pack ${++packs}`, { sessions: String(1 + roll(4)) }),
      giveForDays: () => give(`pack ${++packs}`, { sessions: '3', expirationDays: String(1 + roll(20)) }),
      giveMonthly: () => give(`pack ${++packs}`, { sessions: '2', ...MONTHLY }),
      remove: () => remove(aPack()),
      hide: () => hide(aPack()),
      bringBack: () => bringBack(aPack()),
      refund: () => refund(aPack()),
      handBack: () => handBack(aPack()),
      add: () => add(roll(30) - 3),
      addAgain: () => add(roll(30)),
      book: () => book(aSession()),
      takeOut: () => takeOut(aSession()),
      leave: () => leave(aSession(), false),
      choose: () => choose(aSession(), aPack()),
      undo: () => server.owner.call('addLiveSessionClient', aSession(), CLIENT, 'undo'),
      tick: () => tick(aSession(), !roll(2)),
      close: () => close(aSession()),
      move: () => move(aSession(), 1 + roll(30)),
      callOff: () => callOff(aSession()),
      pass: async () => at(inDays(1 + roll(12)).toISOString()),
    }
    const past: string[] = []
    for (let step = 0; step < 40; step++) {
      const name = any(Object.keys(deeds) as (keyof typeof deeds)[])
      try {
        await deeds[name]()
        past.push(name)
      } catch {
        continue
      }
      const places = sessions().flatMap(session => ({
        session,
        ...session.participantsLog!.find(({ clientId }) => clientId === CLIENT)!,
      }))
      const uses = places.flatMap(({ voucherId, lateVoucherId, redeemId }) =>
        voucherId || lateVoucherId ? redeemId! : [],
      )
      const known = held().flatMap(({ redeemDates = [] }) => redeemDates.map(({ id }) => id))
      expect(new Set(uses).size, past.join(' ')).toBe(uses.length)
      expect(
        known.filter(id => !uses.includes(id)),
        past.join(' '),
      ).toEqual([])
      expect(held().map(usedOf), past.join(' ')).toEqual(
        held().map(({ redeemDates = [] }) => redeemDates.length),
      )
      expect(
        held().filter(pack => usedOf(pack) > Number(pack.sessions)),
        past.join(' '),
      ).toEqual([])

      const left = held().filter(pack => isUsable(pack, now()))
      const waiting = places.filter(({ session, awaitsVoucher, canceled, nextOfVoucherId }) => {
        if (!awaitsVoucher || canceled || session.removed || session.date <= now()) return false
        const promised = held().find(({ id, renew }) => renew && id === nextOfVoucherId)
        const its = promised ? left.filter(pack => isSameRenewal(pack, promised)) : left
        return its.some(pack => voucherEnds(pack) > +session.date)
      })
      expect(waiting, past.join(' ')).toEqual([])
    }
  },
)
