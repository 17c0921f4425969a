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
import { vouchersBoughtWith, afterRefund } from '../vouchers'
import { findUnpaidSessions } from './unpaid'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(async () => {
  setNow(null)
  await server.stop()
})

const HOUR = 3_600_000
const DAY = 24 * HOUR
const inDays = (days: number) => new Date(+now() + days * DAY)
const vouchers = () => db.Clients.findOne(CLIENT)!.subscriptionData.sessionVouchers ?? []
const voucherNamed = (name: string) => vouchers().find(voucher => voucher.name === name)!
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

const {
  give,
  remove,
  takeOutOfHistory,
  moveToHistory,
  refund,
  add,
  book,
  removeClient,
  setVoucherUse,
  close,
  move,
  copy,
  deleteSession,
} = {
  give: (name: string, content: Partial<VoucherContent> = {}) =>
    server.owner.call('addSessionVoucherToClient', CLIENT, { name, sessions: '10', ...content }),
  remove: (name: string) =>
    server.owner.call('removeSessionVoucherToClient', { clientId: CLIENT, voucherId: voucherNamed(name).id }),
  moveToHistory: (name: string) =>
    server.owner.call('updateVoucherSendHistory', CLIENT, voucherNamed(name).id, true),
  takeOutOfHistory: (name: string) =>
    server.owner.call('updateVoucherSendHistory', CLIENT, voucherNamed(name).id, false),
  refund: async (name: string) =>
    transaction(() => {
      db.Clients.change(CLIENT, ({ subscriptionData }) => {
        subscriptionData.sessionVouchers!.find(voucher => voucher.name === name)!.invoice = 'invoice'
      })
      afterRefund('payer', 'invoice')
    }),
  /** Creates a session with the client. */
  add: (days: number, more: Partial<MethodArgs<'createMeeting'>[0]['_liveSessionPayload']> = {}) =>
    server.owner.call('createMeeting', {
      _tagsSelected: 'public',
      _dateForCalEvent: inDays(days),
      _dateTime: inDays(days),
      _liveSessionPayload: {
        title: `in ${days} days`,
        duration: 60,
        sessionType: 'face2face',
        participants: [CLIENT],
        categorySession: { _id: sessionTypeId(0) },
        public: true,
        useVoucher: true,
        ...more,
      },
    }),
  book: (id: string) => server.owner.call('addLiveSessionClient', id, CLIENT),
  removeClient: (id: string) => server.owner.call('cancelLiveSessionClientVoucher', id, CLIENT),
  setVoucherUse: (id: string, _useVoucher: boolean) =>
    server.owner.call('editMeeting', { _liveSessionId: id, _useVoucher }),
  /**
   * Closes a session for bookings like a page that runs an older version of the application. Such a page also clears
   * the limit and `useVoucher`.
   */
  close: (id: string) =>
    server.owner.call('editMeeting', {
      _liveSessionId: id,
      _sessionIsPublic: false,
      _sessionLimit: '',
      _useVoucher: false,
    }),
  move: (id: string, days: number) =>
    server.owner.call('editMeetingDate', { _liveSessionId: id, _dateTime: inDays(days) }),
  copy: async (id: string, days: number) => {
    const to = { _liveSessionId: id, _dateTime: inDays(days), duplicate: true }
    return (await server.owner.call('editMeetingDate', to))._id
  },
  deleteSession: (id: string) => server.owner.call('deleteMeeting', id),
}
const choose = (liveSessionId: string, name: string) =>
  server.client.call('addNewParticipantLiveSession', {
    liveSessionId,
    clientId: CLIENT,
    selectedVoucher: voucherNamed(name).id,
  })
/** Books a session that begins so soon that it is too late to cancel for free. */
const bookSoon = async (name: string) => {
  const id = await add(0.5, { participants: [] })
  await choose(id, name)
  return id
}
const leave = (id: string, isInTime: boolean) =>
  server.client.call('removeParticipantLiveSession', id, CLIENT, false, isInTime)
const returnUsedSession = (name: string) =>
  server.owner.call('editRedeemSessionVoucherToClient', CLIENT, {
    voucherId: voucherNamed(name).id,
    redeemId: voucherNamed(name).redeemDates![0]!.id,
    change: 'return',
  })

/** Returns the name of the voucher that pays for the client's place, or the state of the place, such as "free". */
const payerOf = ({ participants, participantsLog }: LiveSession) => {
  const booking = participantsLog!.find(({ clientId }) => clientId === CLIENT)!
  const { voucherId, awaitsVoucher, lateVoucherId } = booking
  if (!participants!.includes(CLIENT)) return lateVoucherId ? 'late' : 'left'
  if (voucherId) return vouchers().find(({ id }) => id === voucherId)?.name ?? 'a deleted voucher'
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
      await setVoucherUse(await add(3, { useVoucher: false }), true)
    },
    ['ten'],
    { ten: 1 },
  ],
  [
    'charges nobody after a session has ceased to take vouchers, but does if it is only closed for bookings',
    async () => {
      const [open, closed] = [await add(3), await add(4)]
      await setVoucherUse(open, false)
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
      await moveToHistory('ten')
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
      await moveToHistory('ten')
      await add(3)
      await takeOutOfHistory('ten')
    },
    ['ten'],
    { ten: 1 },
  ],
  [
    'lets the client use a canceled session again, even if the used-up voucher was moved to the history',
    async () => {
      await give('one', { sessions: '1' })
      const id = await add(7)
      await moveToHistory('one')
      await leave(id, true)
      await choose(await add(8, { participants: [] }), 'one')
    },
    ['left', 'one'],
    { one: 1 },
  ],
  [
    'gives a session back to the renewed voucher, even if this one is used up and was moved to the history',
    async () => {
      await give('month', { sessions: '1', ...MONTHLY })
      const id = await add(3)
      await move(id, 50)
      at('2027-02-16T10:00:00Z')
      await add(5)
      await moveToHistory('month')
      await leave(id, true)
      await choose(await add(6, { participants: [] }), 'month')
    },
    ['left', 'month', 'month'],
    { month: 2 },
  ],
  [
    'leaves a voucher with unused sessions in the history when it gets a session back',
    async () => {
      await give('ten')
      const id = await add(7)
      await moveToHistory('ten')
      await leave(id, true)
      await add(8)
    },
    ['left', 'waits'],
    { ten: 0 },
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
    'pays for a held session in place of a canceled one, so that the next voucher keeps all its sessions',
    async () => {
      await give('month', { sessions: '1', ...MONTHLY })
      at('2027-02-16T10:00:00Z')
      const canceled = await add(9)
      await add(1)
      at('2027-02-18T10:00:00Z')
      await leave(canceled, true)
      at('2027-03-16T10:00:00Z')
    },
    ['left', 'month'],
    { month: 0 },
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
      const [past, coming] = [await add(1), await add(5)]
      at('2027-01-12T10:00:00Z')
      await refund('paid')
      expect([payerOf(db.LiveSessions.findOne(past)!), usedOf(voucherNamed('paid'))]).toEqual(['paid', 1])
      await removeClient(coming)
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
      await returnUsedSession('ten')
      await give('other')
    },
    ['free'],
    { ten: 0, other: 0 },
  ],
  [
    'gives the used session back to a client who canceled too late, if the session is deleted',
    async () => {
      await give('ten')
      const id = await bookSoon('ten')
      await leave(id, false)
      expect(usedOf(voucherNamed('ten'))).toBe(1)
      await deleteSession(id)
    },
    ['left'],
    { ten: 0 },
  ],
  [
    'gives the used session back if a future session was moved into the past before it is deleted',
    async () => {
      await give('ten')
      const [past, future] = [await add(1), await add(5)]
      at('2027-01-12T10:00:00Z')
      for (const id of [past, future]) {
        await move(id, -0.5)
        await deleteSession(id)
      }
    },
    ['ten', 'free'],
    { ten: 1 },
  ],
  [
    'keeps a held session paid that is deleted, even if an older version has stored a correction of its time',
    async () => {
      await give('ten')
      const id = await add(1)
      at('2027-01-12T10:00:00Z')
      transaction(() => db.LiveSessions.change(id, draft => void (draft.movedAt = now())))
      await deleteSession(id)
    },
    ['ten'],
    { ten: 1 },
  ],
  [
    'keeps a copied session paid that is deleted after it was held, even if the original was moved',
    async () => {
      await give('ten')
      const id = await add(1)
      at('2027-01-12T10:00:00Z')
      await move(id, 5)
      await deleteSession(await copy(id, -1))
    },
    ['ten', 'ten'],
    { ten: 2 },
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
      vouchers()
        .map(voucher => [voucher.name, usedOf(voucher)])
        .toReversed(),
    ),
  ).toEqual(used)
})

it('still lets the client book with the next voucher, and warns before a refund, if a used-up one is in the history', async () => {
  await give('month', { sessions: '1', ...MONTHLY })
  await add(3)
  await moveToHistory('month')
  transaction(() =>
    db.Clients.change(CLIENT, ({ subscriptionData }) => {
      subscriptionData.sessionVouchers![0]!.invoice = 'invoice'
    }),
  )
  expect(vouchersBoughtWith('payer', 'invoice')).toEqual([{ name: 'month', left: 1 }])
  await choose(await add(40, { participants: [] }), 'month')
  expect(sessions().map(payerOf)).toEqual(['month', 'waits'])
  expect(findUnpaidSessions(CLIENT)).toEqual([])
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
  expect(findUnpaidSessions(CLIENT)).toEqual([])
  at('2027-01-19T10:00:00Z')
  at('2027-01-25T10:00:00Z')
  expect(sessions().map(payerOf)).toEqual(['week', 'fortnight'])
})

it('checks all dates of a series at once, and returns how many of them the voucher can pay', async () => {
  await give('four', { sessions: '4' })
  const details = { participants: [CLIENT], categorySession: { _id: sessionTypeId(0) } }
  const checkVouchers = async (days: number[], more = {}) => {
    const [date, ...dates] = days.map(inDays)
    const {
      count,
      dates: all,
      left,
    } = await server.owner.call('clientsWithoutVoucher', {
      ...details,
      date: date!,
      dates,
      ...more,
    })
    return [count, all, left]
  }
  expect(await checkVouchers([1, 8, 15, 22])).toEqual([0, 4, []])
  expect(await checkVouchers([1, 8, 15, 22, 29])).toEqual([1, 5, [4]])
  const ids = [await add(2), await add(9), await add(16)]
  expect(await checkVouchers([1, 8])).toEqual([1, 2, [1]])
  // The participant has already paid for the stored session, but not for a copy of it.
  const _id = ids[0]!
  expect(await checkVouchers([2], { _id })).toEqual([0, 1, []])
  await add(20)
  expect(await checkVouchers([30], { _id, forCopy: true })).toEqual([1, 1, [0]])
  // An edit of the second date does not change the first one.
  await give('one', { sessions: '1' })
  const series = { participants: [], repeatSession: 'series' }
  await add(30, series)
  const second = { _id: await add(37, series), seriesId: 'series' }
  expect(await checkVouchers([37], second)).toEqual([0, 1, []])
  // The client has already paid for a later date.
  await book(await add(44, series))
  await give('another', { sessions: '1' })
  expect(await checkVouchers([37], second)).toEqual([0, 2, []])
})

it('shows the trainer clients with unpaid places until a voucher pays', async () => {
  const { owner } = server
  const shown = async () => {
    const ends = [
      await owner.subscribe('unpaidSessionsOf', CLIENT),
      await owner.subscribe('allClientsToDashboardPT', 'unpaid', 10),
      await owner.subscribe('clientsWithUnpaidPlace', laterSession, [CLIENT]),
    ]
    const found = [...owner.documents('LiveSessions'), ...owner.documents('Clients')].map(({ _id }) => _id)
    ends.forEach(end => end())
    return found
  }
  const { id } = await give('month', { sessions: '1', ...MONTHLY })
  const laterSession = await add(50)
  await add(51, { useVoucher: false })
  // The session in 50 days is not shown as unpaid, because the next voucher will pay for it.
  expect(await shown()).toEqual([])
  await server.owner.call('removeVoucherTasks', { clientId: CLIENT, voucherList: [id] })
  expect(await shown()).toEqual([laterSession, CLIENT, CLIENT])
  await give('ten')
  expect(await shown()).toEqual([])
})

it('pays for a past place with the session that the trainer uses by hand for the same day', async () => {
  // The trainer in Spain already has the 12th when the evening session begins, the client in Mexico still the 11th.
  const { userId } = db.Clients.findOne(CLIENT)!
  const visit = transaction(() =>
    db.Activity.insert({ userId, timeZone: 'America/Mexico_City', date: now() } as never),
  )
  const [morning, evening] = [await add(1), await add(1.6)]
  at('2027-01-13T10:00:00Z')
  const [type, otherType] = [0, 1].map(sessionTypeId)
  const ten = await give('ten')
  const unpaid = () => findUnpaidSessions(CLIENT).map(({ _id }) => _id)
  const use = (sessionDate: string, categorySession = type, voucherId = ten.id) =>
    server.owner.call(
      'redeemSessionVoucherToClient',
      CLIENT,
      { voucherId, sessionDate, categorySession, comment: '' },
      false,
    )
  await use('2027-01-10')
  await use('2027-01-11', otherType)
  expect(unpaid()).toEqual([morning, evening])
  await use('2027-01-11')
  expect(unpaid()).toEqual([evening])
  // The trainer enters the session again with another voucher, and then gives both back.
  const other = await give('other')
  await use('2027-01-11', type, other.id)
  const returnLastOf = async (name: string) => {
    const { id, redeemDates } = voucherNamed(name)
    const mistake = { voucherId: id, redeemId: redeemDates!.at(-1)!.id, change: 'return' } as const
    await server.owner.call('editRedeemSessionVoucherToClient', CLIENT, mistake)
  }
  await returnLastOf('ten')
  expect(unpaid()).toEqual([evening])
  await returnLastOf('other')
  expect(unpaid()).toEqual([morning, evening])
  await use('2027-01-11')
  await use('2027-01-12')
  transaction(() => db.Activity.remove(visit))
  expect(unpaid()).toEqual([])
  await removeClient(evening)
  expect(voucherNamed('ten').redeemDates!.map(({ sessionDate }) => sessionDate.getUTCDate())).toEqual([
    10, 11, 11,
  ])
})

it('does not announce that the next voucher will pay for a session that was held before the first one', async () => {
  const held = await add(-1, { participants: [] })
  await give('month', MONTHLY)
  await add(40)
  expect(await server.owner.call('voucherForSession', held, CLIENT)).toEqual({ isOfNext: false })
  await book(held)
  expect(findUnpaidSessions(CLIENT).map(({ _id }) => _id)).toEqual([held])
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
  const [past, free] = [await add(1), await add(1, { useVoucher: false })]
  transaction(() => [past, free].forEach(id => db.LiveSessions.change(id, draft => (draft.owner = own!))))
  at('2027-01-12T10:00:00Z')
  const { collaborator } = server
  const moveToFuture = (id: string) =>
    codeOf(collaborator.call('editMeetingDate', { _liveSessionId: id, _dateTime: inDays(2) }))
  const removeClientFrom = (id: string) =>
    codeOf(collaborator.call('cancelLiveSessionClientVoucher', id, CLIENT))
  allow({ accessSessions: false, accessPlanAndProducts: false })
  expect([await moveToFuture(free), await removeClientFrom(past)]).toEqual(['notAllowed', 'notAllowed'])
  allow({ accessSessions: true })
  expect([await moveToFuture(past), await moveToFuture(free)]).toEqual(['notAllowed', 'done'])
  allow({ accessSessions: false })
  // Collaborators may change future sessions without the permissions `accessSessions` and `accessPlanAndProducts`.
  expect([await moveToFuture(free), await removeClientFrom(free)]).toEqual(['done', 'done'])
  expect(usedOf(voucherNamed('ten'))).toBe(1)
  allow({ accessPlanAndProducts: true })
  expect(await removeClientFrom(past)).toBe('done')
  expect(usedOf(voucherNamed('ten'))).toBe(0)
})

it.each(Array.from({ length: 40 }, (_, seed) => seed))(
  'pays each place with one session, and lets none wait that a voucher can pay (random steps, seed %i)',
  async seed => {
    const roll = createRandom(seed)
    const pick = <T>(things: readonly T[]) => things[roll(things.length)]!
    const aSession = () => pick(db.LiveSessions.find({ removed: { $ne: true } }))._id
    const aVoucher = () => pick(vouchers()).name!
    let voucherCount = 0
    const actions = {
      give: () => give(`voucher ${++voucherCount}`, { sessions: String(1 + roll(4)) }),
      giveForDays: () =>
        give(`voucher ${++voucherCount}`, { sessions: '3', expirationDays: String(1 + roll(20)) }),
      giveMonthly: () => give(`voucher ${++voucherCount}`, { sessions: '2', ...MONTHLY }),
      remove: () => remove(aVoucher()),
      hide: () => moveToHistory(aVoucher()),
      bringBack: () => takeOutOfHistory(aVoucher()),
      refund: () => refund(aVoucher()),
      handBack: () => returnUsedSession(aVoucher()),
      add: () => add(roll(30) - 3),
      addAgain: () => add(roll(30)),
      book: () => book(aSession()),
      takeOut: () => removeClient(aSession()),
      leave: () => leave(aSession(), false),
      choose: () => choose(aSession(), aVoucher()),
      undo: () => server.owner.call('addLiveSessionClient', aSession(), CLIENT, 'undo'),
      tick: () => setVoucherUse(aSession(), !roll(2)),
      close: () => close(aSession()),
      move: () => move(aSession(), 1 + roll(30)),
      callOff: () => deleteSession(aSession()),
      pass: async () => at(inDays(1 + roll(12)).toISOString()),
    }
    const steps: string[] = []
    for (let step = 0; step < 40; step++) {
      const name = pick(Object.keys(actions) as (keyof typeof actions)[])
      try {
        await actions[name]()
        steps.push(name)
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
      const known = vouchers().flatMap(({ redeemDates = [] }) => redeemDates.map(({ id }) => id))
      expect(new Set(uses).size, steps.join(' ')).toBe(uses.length)
      expect(
        known.filter(id => !uses.includes(id)),
        steps.join(' '),
      ).toEqual([])
      expect(vouchers().map(usedOf), steps.join(' ')).toEqual(
        vouchers().map(({ redeemDates = [] }) => redeemDates.length),
      )
      expect(
        vouchers().filter(voucher => usedOf(voucher) > Number(voucher.sessions)),
        steps.join(' '),
      ).toEqual([])

      const left = vouchers().filter(voucher => isUsable(voucher, now()))
      const waiting = places.filter(({ session, awaitsVoucher, canceled, nextOfVoucherId }) => {
        if (!awaitsVoucher || canceled || session.removed || session.date <= now()) return false
        const promised = vouchers().find(({ id, renew }) => renew && id === nextOfVoucherId)
        const usable = promised ? left.filter(voucher => isSameRenewal(voucher, promised)) : left
        return usable.some(voucher => voucherEnds(voucher) > +session.date)
      })
      expect(waiting, steps.join(' ')).toEqual([])
    }
  },
)

it('tells clients that they can use a canceled session again, unless their voucher has ended or is used up', async () => {
  await give('ten')
  const [first, second, withoutClient] = [await add(3), await add(4), await add(5)]
  at('2027-01-10T10:01:00Z')
  await deleteSession(first)
  await removeClient(withoutClient)
  at('2027-01-10T10:02:00Z')
  await moveToHistory('ten')
  await deleteSession(second)
  at('2027-01-10T10:03:00Z')

  await give('month', { sessions: '1', ...MONTHLY })
  at('2027-02-16T10:00:00Z')
  const third = await add(9)
  await add(1)
  at('2027-02-18T10:00:00Z')
  // The voucher uses the returned session for the other session, which was held yesterday.
  await deleteSession(third)
  at('2027-02-18T10:01:00Z')
  const mails = db.Outbox.find({ subject: 'Tu sesión se ha cancelado' }).slice(-3)
  expect(mails.map(({ text }) => text.includes('Recuperas en tu bono'))).toEqual([true, false, false])
  expect(db.Outbox.find({ subject: 'Tu reserva se ha cancelado' }).at(-1)!.text).toContain(
    'Recuperas en tu bono',
  )
})
