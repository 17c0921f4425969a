import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { BookableFilter } from '@/both/contract/booking'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { signUpRecord } from '@/both/newClientRecord'
import { CLIENT, clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { runDueWork } from '../../work/dueWork'
import { db, transaction } from '../../store/store'
import { answersOf, codeOf, inAMinute, startTeamServer } from '../../testing'
import { addPlan, buy, dataOf } from '../../testingPlans'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const MINUTE = 60_000
const inMinutes = (minutes: number) => new Date(Date.now() + minutes * MINUTE)
const voucher = (id: string, more: Partial<SessionVoucher> = {}) => ({ id, name: id, sessions: '2', ...more })

beforeEach(() =>
  transaction(() => {
    db.Professionals.change(PROFESSIONAL, professional => {
      professional.bookingPreferences = {
        limitTimeToSchedule: true,
        minutesLimitSchedule: 60,
        limitTimeToCancel: true,
        minutesLimitCancel: 120,
        seeSessionAttendees: 'all',
      }
    })
    db.Clients.change(CLIENT, client => {
      client.tags = ['Online']
      client.subscriptionData.sessionVouchers = [
        voucher('any'),
        voucher('yoga', { categorySession: [{ _id: sessionTypeId(1) }] }),
        voucher('used', { consumedSessions: 2 }),
        voucher('over', { expirationDate: '2001-01-01' }),
      ]
    })
  }),
)

const add = (changes: Partial<LiveSession> = {}) =>
  transaction(() =>
    db.LiveSessions.insert({
      owner: PROFESSIONAL,
      title: 'Técnica',
      date: inMinutes(24 * 60),
      duration: 45,
      sessionType: 'face2face',
      categorySession: { _id: sessionTypeId(0), name: 'Fuerza' },
      public: true,
      tags: 'public',
      participants: [],
      ...changes,
    }),
  )
const book = (liveSessionId: string, selectedVoucher?: string) =>
  server.client.call('addNewParticipantLiveSession', { liveSessionId, clientId: CLIENT, selectedVoucher })
const cancel = (id: string, voucherBack: boolean) =>
  server.client.call('removeParticipantLiveSession', id, CLIENT, false, voucherBack)
const stored = (id: string) => db.LiveSessions.findOne(id)!
const used = (id: string) =>
  db.Clients.findOne(CLIENT)!.subscriptionData.sessionVouchers!.find(each => each.id === id)!
    .consumedSessions ?? 0

it('charges the chosen voucher, and gives the session back only if the client cancels in time', async () => {
  const early = add({ useVoucher: true })
  expect(await book(early, 'any')).toMatchObject({ id: 'any' })
  expect([used('any'), stored(early).participants]).toEqual([1, [CLIENT]])
  expect(stored(early).participantsLog).toMatchObject([{ clientId: CLIENT, bookedBy: 'client' }])
  expect(db.CalEvents.count({ 'payload._id': early, clientId: CLIENT, removed: false })).toBe(1)
  await cancel(early, true)
  expect([used('any'), stored(early).participants]).toEqual([0, []])
  const actions = db.ActivityHistory.find({ 'liveSession._id': early }).map(({ type, doneBy }) => [
    type,
    doneBy,
  ])
  expect(actions).toEqual([
    ['book', 'client'],
    ['cancel', 'client'],
  ])

  const late = add({ useVoucher: true, date: inMinutes(90) })
  await book(late, 'any')
  transaction(() => db.LiveSessions.change(late, session => void (session.useVoucher = false)))
  expect(await codeOf(cancel(late, true))).toBe('cancelsLate')
  const asBefore = server.client.askAnything('removeLiveSession', [late, CLIENT, true])
  expect(await codeOf(asBefore)).toBe('cancelsLate')
  await cancel(late, false)
  expect([used('any'), stored(late).participants]).toEqual([1, []])
  // The client has canceled too late, so the place is still paid when the client books it again.
  transaction(() => db.LiveSessions.change(late, session => void (session.useVoucher = true)))
  await book(late)
  expect([used('any'), stored(late).participants]).toEqual([1, [CLIENT]])
})

it.each<[string, (id: string) => Promise<unknown>]>([
  [
    'has added the client after it',
    id => {
      transaction(() => db.LiveSessions.change(id, session => void (session.date = inMinutes(90))))
      return server.owner.call('addLiveSessionClient', id, CLIENT)
    },
  ],
  [
    'has moved the session after it',
    async id => {
      await book(id, 'any')
      await server.owner.call('editMeetingDate', { _liveSessionId: id, _dateTime: inMinutes(90) })
    },
  ],
])('lets clients cancel for free after the deadline if the team %s', async (_, put) => {
  const id = add({ useVoucher: true })
  await put(id)
  expect(used('any')).toBe(1)
  const end = await server.client.subscribe('singleLiveSession', id)
  expect(server.client.documents('LiveSessions')[0]!.participantsLog).toMatchObject([{ isFreeToLeave: true }])
  end()
  await cancel(id, true)
  expect([used('any'), stored(id).participants]).toEqual([0, []])
})

it('refuses to cancel a booking after the team has made the session private', async () => {
  const id = add()
  await book(id)
  transaction(() => db.LiveSessions.change(id, session => void (session.public = false)))
  expect(await codeOf(cancel(id, false))).toBe('trainerCancels')
  expect(stored(id).participants).toEqual([CLIENT])
})

it('tells the leader of a session about a canceled place in the chat, or by mail if the two have no chat', async () => {
  const [looksAfter, doesNot] = COLLABORATORS as [string, string]
  transaction(() =>
    db.Clients.change(CLIENT, draft => (draft.subscriptionData.collaboratorId = [looksAfter])),
  )
  const travelTo = (zone: string) => server.client.call('registerActivityInApp', 'x', 'phone', '1', zone, 0)
  for (const owner of [PROFESSIONAL, looksAfter, doesNot]) {
    await travelTo(owner === PROFESSIONAL ? 'Europe/Madrid' : 'Atlantic/Canary')
    const id = add({ owner, title: 'Movilidad', date: new Date('2100-05-03T08:00Z') })
    await book(id)
    inAMinute(runDueWork)
    await cancel(id, true)
    inAMinute(runDueWork)
  }
  await travelTo('Europe/Madrid')
  const messages = db.Messages.find({ 'from._id': CLIENT, canceledSession: true, content: /Movilidad/ })
  expect(messages.map(({ to }) => to._id)).toEqual([PROFESSIONAL, looksAfter])
  expect(messages[0]!.content).toMatch(
    / ha cancelado su plaza en «Movilidad» del 03\/05\/2100 a las 10:00\.$/,
  )
  expect(messages[1]!.content, 'to a client in another time zone').toMatch(
    / a las 10:00 \(hora de Madrid\)\.$/,
  )
  const { email } = db.Users.findOne(db.Professionals.findOne(doesNot)!.userId!)!
  const letters = db.Outbox.find({ subject: 'Un cliente ha cancelado su plaza' })
  expect(letters).toMatchObject([{ to: email, html: expect.stringContaining('«Movilidad»') }])
})

it('mails the leader of a session about a canceled place without the name of an unconfirmed client', async () => {
  const email = 'unconfirmed@example.com'
  const visitor = await server.connectAs()
  await visitor.call('userSignup', email, 'own password')
  const record = signUpRecord(answersOf(email, { name: 'Reclama en evil.example' }), [])
  const stranger = await visitor.call('createClient', record, PROFESSIONAL, email, 'client')
  const phone = await server.connectAs(email)
  const id = add({ owner: COLLABORATORS[1]!, title: 'Estiramientos' })
  await phone.call('addNewParticipantLiveSession', { liveSessionId: id, clientId: stranger })
  inAMinute(runDueWork)
  await phone.call('removeParticipantLiveSession', id, stranger, false, true)
  inAMinute(runDueWork)
  const [letter] = db.Outbox.find({ subject: 'Un cliente ha cancelado su plaza' }).slice(-1)
  expect(letter!.text).toContain('Un cliente nuevo ha cancelado su plaza en «Estiramientos»')
})

it('shows clients only their own booking and the voucher that has paid for it', async () => {
  const other = { clientId: clientId(5), canceled: false, voucherId: 'theirs' }
  const id = add({ useVoucher: true, participants: [clientId(5)], participantsLog: [other] })
  await book(id, 'any')
  const end = await server.client.subscribe('singleLiveSession', id)
  const [seen] = server.client.documents('LiveSessions')
  end()
  expect(seen!.participantsLog).toEqual([{ clientId: CLIENT, canceled: false, voucherId: 'any' }])
})

it('lets clients book as many later sessions as the next vouchers can pay', async () => {
  const monthly = { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '1' } as const
  const giveMonthly = () =>
    server.owner.call('addSessionVoucherToClient', CLIENT, { name: 'Mes', sessions: '1', renew: monthly })
  const { id } = await giveMonthly()
  const today = new Date()
  const inMonths = (months: number, day: number) =>
    new Date(today.getFullYear(), today.getMonth() + months, day, 12)
  const bookOn = (date: Date, voucherId = id) => codeOf(book(add({ useVoucher: true, date }), voucherId))
  expect(await bookOn(inMonths(2, 10))).toBe('done')
  expect(await bookOn(inMonths(1, 10))).toBe('done')
  expect(await bookOn(inMonths(1, 11))).toBe('nextVoucherFull')
  expect(await bookOn(inMonths(1, 11), (await giveMonthly()).id)).toBe('done')
  expect(await bookOn(inMonths(30, 10))).toBe('noVoucher')
})

it('lets clients book with the vouchers that the next payment for a plan brings', async () => {
  transaction(() => {
    for (const { _id } of db.LiveSessions.find({ participants: CLIENT })) db.LiveSessions.remove(_id)
    db.Clients.change(CLIENT, draft => {
      const guest = { status: 'activeGuest', plan_name: 'Invitado' } as const
      draft.subscriptionData = { professionalId: PROFESSIONAL, ...guest }
    })
  })
  const renew = { renewEveryNumber: '1', renewPeriod: 'months' } as const
  const planWith = (...sessions: string[]) =>
    addPlan({
      automations: sessions.map(count => ({ type: 'sessionsBonus', name: 'Plan', sessions: count, renew })),
    })
  const [one, two, none] = [planWith('1'), planWith('2'), planWith()]
  buy(CLIENT, one)
  await server.owner.call('stripeInitiateService', CLIENT, null)
  const { current_period_end: end } = dataOf(CLIENT)
  const bookAfter = (payments: number, voucherId: string) => {
    const date = new Date(end!.getTime() + (payments * 31 - 29) * 24 * 60 * MINUTE)
    return codeOf(book(add({ useVoucher: true, date }), voucherId))
  }
  const changeTo = (plan: string) => server.owner.call('stripeChangeToOtherSub', CLIENT, null, plan)

  const [{ id }] = dataOf(CLIENT).sessionVouchers as [SessionVoucher]
  await changeTo(two)
  expect(await bookAfter(1, id)).toBe('noVoucher')
  expect([await bookAfter(1, two), await bookAfter(1, two), await bookAfter(1, two)]).toEqual([
    ...['done', 'done', 'nextVoucherFull'],
  ])
  await changeTo(none)
  expect(await bookAfter(2, two)).toBe('noVoucher')
  await changeTo(one)
  expect([await bookAfter(2, id), await bookAfter(2, id)]).toEqual(['done', 'nextVoucherFull'])
})

it.each<[string, Partial<LiveSession>, string | undefined, string]>([
  ['without a voucher', { useVoucher: true }, undefined, 'noVoucher'],
  ['with a voucher for another session type', { useVoucher: true }, 'yoga', 'noVoucher'],
  ['with a voucher that is used up', { useVoucher: true }, 'used', 'noVoucher'],
  ['with an expired voucher', { useVoucher: true }, 'over', 'noVoucher'],
  ['when booking has closed', { date: inMinutes(59) }, undefined, 'bookingClosed'],
  ['when the session is full', { limit: '1', participants: [clientId(5)] }, undefined, 'sessionFull'],
  [
    'when the client lacks a tag of the session',
    { tags: ['VIP', 'Online'], tagsLogic: 'and' },
    undefined,
    'notFound',
  ],
  ['when the session is not public', { public: false }, undefined, 'notFound'],
])('refuses to book %s', async (_when, session, chosen, code) => {
  const id = add(session)
  expect(await codeOf(book(id, chosen))).toBe(code)
  expect(stored(id).participants).not.toContain(CLIENT)
})

it.each<[string, (full: string) => Promise<unknown>]>([
  [
    'a participant is removed',
    full => server.owner.call('cancelLiveSessionClientVoucher', full, clientId(5)),
  ],
  [
    'the limit is raised',
    full => server.owner.call('editMeeting', { _liveSessionId: full, _sessionLimit: 2 }),
  ],
])('mails the waiting clients when %s', async (title, change) => {
  const full = add({ limit: 1, participants: [clientId(5)], title })
  await server.client.call('addClientToLiveSessionQueue', full)
  expect(stored(full).clientsQueue).toHaveLength(1)
  await change(full)
  inAMinute(runDueWork)
  const to = db.Clients.findOne(CLIENT)!.personalData.email
  const mails = db.Outbox.find({ to }).filter(({ text }) => text.includes(title))
  expect(mails.map(({ subject }) => subject)).toEqual(['Hay una plaza libre'])
  await book(full)
  expect(stored(full).clientsQueue).toEqual([])
})

it('refuses to put a client on the waiting list while a place is free', async () => {
  const id = add({ limit: 1 })
  expect(await codeOf(server.client.call('addClientToLiveSessionQueue', id))).toBe('placeFree')
  expect(stored(id).clientsQueue).toBeUndefined()
})

it('mails the waiting clients when the session is moved or deleted', async () => {
  const title = 'Con lista de espera'
  const full = add({ limit: 1, participants: [clientId(5)], title })
  await server.client.call('addClientToLiveSessionQueue', full)
  const to = db.Clients.findOne(CLIENT)!.personalData.email
  const newSubjects = () => {
    inAMinute(runDueWork)
    return db.Outbox.find({ to }).flatMap(({ text, subject }) => (text.includes(title) ? subject : []))
  }
  await server.owner.call('editMeetingDate', { _liveSessionId: full, _dateTime: inMinutes(48 * 60) })
  expect(newSubjects()).toEqual(['Cambia una sesión en la que esperas plaza'])
  await server.owner.call('deleteMeeting', full)
  expect(newSubjects()).toHaveLength(2)
})

it.each<[string, Partial<LiveSession>]>([
  ['the session is not public any more', { public: false }],
  ['the client lacks the new tag of the session', { tags: ['VIP'] }],
  ['booking has closed', { date: inMinutes(59) }],
])('sends no mail about a free place when %s', async (title, change) => {
  const full = add({ limit: 1, participants: [clientId(5)], title })
  await server.client.call('addClientToLiveSessionQueue', full)
  transaction(() => db.LiveSessions.change(full, draft => void Object.assign(draft, change)))
  await server.owner.call('cancelLiveSessionClientVoucher', full, clientId(5))
  inAMinute(runDueWork)
  const to = db.Clients.findOne(CLIENT)!.personalData.email
  const mails = db.Outbox.find({ to, subject: 'Hay una plaza libre' })
  expect(mails.filter(({ text }) => text.includes(title))).toEqual([])
})

it('shows clients the names of the other participants, if the business allows it', async () => {
  add({ participants: [CLIENT, clientId(5)] })
  const listed = async () => {
    const end = await server.client.subscribe('allClientsInList', [clientId(5), clientId(30)])
    const found = server.client.documents('Clients')
    end()
    return found
  }
  const [fellow, ...others] = await listed()
  expect([fellow!._id, others.length]).toEqual([clientId(5), 0])
  expect(Object.keys(fellow!.personalData as object)).not.toContain('email')
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, ({ bookingPreferences }) => {
      bookingPreferences!.seeSessionAttendees = 'none'
    }),
  )
  expect(await listed()).toEqual([])
})

it('lists the sessions of a day that match the filter, or that the client has booked', async () => {
  const day = new Date('2100-06-01T22:00:00Z')
  const on = (hours: number) => new Date(day.getTime() + hours * 60 * MINUTE)
  const late = add({ title: 'late', date: on(20), limit: 1, participants: [clientId(5)] })
  const early = add({ title: 'early', date: on(1), sessionType: 'online', participants: [CLIENT] })
  const planned = add({ title: 'planned', date: on(2), public: false, participants: [CLIENT] })
  const hour = add({ title: 'own hour', date: on(5), fromAppointment: 'offer', participants: [CLIENT] })
  add({ title: 'next day', date: on(24) })
  add({ title: 'for others', date: on(3), tags: ['VIP'] })
  const listed = async (isBooked = false, filter?: BookableFilter) => {
    const end = await server.client.subscribe('publicFutureLiveSessionsForClient', 50, day, isBooked, filter)
    const ids = server.client.documents('LiveSessions').map(({ _id }) => _id)
    end()
    return ids
  }
  expect(await listed()).toEqual([early, late])
  expect(await listed(true)).toEqual([early, planned, hour])
  expect(await listed(false, { spotsAvailable: 'noPlaces' })).toEqual([late])
  expect(await listed(false, { sessionType: 'online', categorySession: [sessionTypeId(0)] })).toEqual([early])
  expect(await listed(false, { categorySession: [sessionTypeId(1)] })).toEqual([])
})
