import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { MethodArgs } from '@/both/contract'
import type { SessionTab } from '@/both/contract/agendaItems'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { fullName } from '@/both/people'
import { leftOf } from '@/both/sessionVouchers'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { runDueWork } from '../../work/dueWork'
import { db, transaction } from '../../store/store'
import { codeOf, inAMinute, insertTags, startTeamServer } from '../../testing'
import { archiveAfter } from '../clients'
import { joinSession } from './participants'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())
beforeEach(() =>
  transaction(() => {
    for (const { _id } of db.LiveSessions.find({ participants: ANNA })) db.LiveSessions.remove(_id)
  }),
)

const [ANNA, BEN] = [clientId(5), clientId(6)]
const date = new Date('2100-03-01T18:15:00Z')
const makeSession = (...participants: string[]) =>
  server.owner.call('createMeeting', {
    _tagsSelected: 'public',
    _dateForCalEvent: date,
    _dateTime: date,
    _liveSessionPayload: {
      title: 'Técnica',
      duration: 45,
      sessionType: 'face2face',
      categorySession: { _id: sessionTypeId(0) },
      public: true,
      useVoucher: true,
      participants,
    },
  })
const session = (id: string) => db.LiveSessions.findOne(id)!
const events = (id: string) => db.CalEvents.find({ 'payload._id': id, removed: { $ne: true } }).length
const voucher = (id: string, more: object) => ({ id, sessions: '2', ...more })
const used = () =>
  db.Clients.findOne(ANNA)!.subscriptionData.sessionVouchers!.map(
    ({ consumedSessions = 0 }) => consumedSessions,
  )

it('updates booking, calendar and voucher when a client is added or removed, or the session is deleted', async () => {
  const { owner } = server
  transaction(() =>
    db.Clients.change(ANNA, ({ subscriptionData }) => {
      subscriptionData.sessionVouchers = [
        voucher('forever', {}),
        voucher('ends', { expirationDate: new Date('2101-01-01') }),
        voucher('over', { expirationDate: '2001-01-01' }),
        voucher('yoga', { expirationDate: '2100-01-01', categorySession: [{ _id: sessionTypeId(1) }] }),
      ]
    }),
  )
  const id = await makeSession()
  for (let times = 0; times < 2; times++) await owner.call('addLiveSessionClient', id, ANNA)
  expect([used(), events(id)]).toEqual([[0, 1, 0, 0], 1])
  await owner.call('cancelLiveSessionClientVoucher', id, ANNA)
  expect([used(), events(id)]).toEqual([[0, 0, 0, 0], 0])
  expect(session(id).participantsLog).toMatchObject([{ clientId: ANNA, canceled: true }])

  await owner.call('addLiveSessionClient', id, ANNA)
  expect(used()).toEqual([0, 1, 0, 0])
  await owner.call('deleteMeeting', id)
  expect([used(), events(id)]).toEqual([[0, 0, 0, 0], 0])
  const actions = db.ActivityHistory.find({ 'liveSession._id': id }).map(({ type }) => type)
  expect(actions).toEqual(['create', 'book', 'cancel', 'book', 'delete'])
})

it('mails clients whom the trainer adds or removes, unless the change is undone', async () => {
  const { owner } = server
  const id = await makeSession()
  const { email } = db.Clients.findOne(BEN)!.personalData
  const before = db.Outbox.count({ to: email })
  const newSubjects = () => {
    inAMinute(runDueWork)
    return db.Outbox.find({ to: email })
      .slice(before)
      .map(({ subject }) => subject)
  }
  const book = () => owner.call('addLiveSessionClient', id, BEN)
  const cancel = () => owner.call('cancelLiveSessionClientVoucher', id, BEN)
  await book()
  await cancel()
  expect(newSubjects()).toEqual([])

  const news: string[] = []
  const event = () => db.CalEvents.findOne({ 'payload._id': id, removed: { $ne: true } })!
  for (const takeOut of [
    cancel,
    () => owner.call('editMeeting', { _liveSessionId: id, _participants: [], oldParticipants: [BEN] }),
    () => owner.call('removeEventToClient', { _id: event()._id }),
  ]) {
    await book()
    expect(newSubjects()).toEqual([...news, 'Tienes una sesión nueva'])
    await takeOut()
    news.push('Tienes una sesión nueva', 'Tu reserva se ha cancelado')
    expect(newSubjects()).toEqual(news)
  }

  // If a session has begun, participants can be removed in the agenda, but not in the client's calendar.
  await book()
  await owner.call('editMeetingDate', { _liveSessionId: id, _dateTime: new Date(Date.now() - 60_000) })
  expect(await codeOf(owner.call('removeEventToClient', { _id: event()._id }))).toBe('sessionBegun')
  expect(session(id).participants).toEqual([BEN])
  await cancel()
  expect(session(id).participants).toEqual([])
})

it('restores a canceled booking with its voucher, and with the person who had booked', async () => {
  const id = await makeSession()
  transaction(() =>
    db.Clients.change(ANNA, ({ subscriptionData }) => {
      subscriptionData.sessionVouchers = [
        voucher('chosen', {}),
        voucher('endsFirst', { expirationDate: new Date('2101-01-01') }),
      ]
    }),
  )
  transaction(() => joinSession(id, ANNA, { bookedBy: 'client', voucherId: 'chosen' }))
  const before = [{ ...session(id).participantsLog![0], redeemId: expect.any(String) }]
  await server.owner.call('cancelLiveSessionClientVoucher', id, ANNA)
  expect(used()).toEqual([0, 0])
  await server.owner.call('addLiveSessionClient', id, ANNA, 'undo')
  expect([used(), session(id).participantsLog]).toEqual([[1, 0], before])

  await server.owner.call('cancelLiveSessionClientVoucher', id, ANNA)
  transaction(() =>
    db.Clients.change(ANNA, ({ subscriptionData }) => {
      subscriptionData.sessionVouchers![0]!.expirationDate = new Date('2020-01-01')
    }),
  )
  await server.owner.call('addLiveSessionClient', id, ANNA, 'undo')
  expect(used()).toEqual([0, 1])
})

it('leaves a restored place unpaid if its voucher has paid for another place in the meantime', async () => {
  const { owner } = server
  const ofOne = { ...voucher('one', {}), sessions: '1' }
  transaction(() =>
    db.Clients.change(ANNA, ({ subscriptionData }) => void (subscriptionData.sessionVouchers = [ofOne])),
  )
  const [paid, waiting] = [await makeSession(ANNA), await makeSession(ANNA)]
  await owner.call('editMeeting', { _liveSessionId: paid, _useVoucher: false })
  await owner.call('cancelLiveSessionClientVoucher', paid, ANNA)
  expect(session(waiting).participantsLog).toMatchObject([{ voucherId: 'one' }])
  await owner.call('addLiveSessionClient', paid, ANNA, 'undo')
  expect(session(paid).participantsLog).toMatchObject([{ canceled: false, awaitsVoucher: true }])
})

it('pays for each session with the voucher of its day, and for later ones when the next voucher is given', async () => {
  const duringVoucher = new Date('2100-03-01T18:15:00Z')
  const later = new Date('2100-04-01T18:15:00Z')
  const voucherEnd = { endDay: '2100-03-15', endsAt: new Date('2100-03-15'), expirationDate: '2100-03-15' }
  const setVouchers = (...sessionVouchers: SessionVoucher[]) =>
    transaction(() =>
      db.Clients.change(
        ANNA,
        ({ subscriptionData }) => void Object.assign(subscriptionData, { sessionVouchers }),
      ),
    )
  setVouchers({ ...voucher('march', voucherEnd), sessions: '5' })
  const [first, second] = [await makeSession(ANNA), await makeSession()]
  await server.owner.call('editMeetingDate', { _liveSessionId: second, _dateTime: later })
  expect(await server.owner.call('voucherForSession', second, ANNA)).toEqual({ isOfNext: false })
  await server.owner.call('addLiveSessionClient', second, ANNA)
  expect([session(first).date, used()]).toEqual([duringVoucher, [1]])

  await server.owner.call('addSessionVoucherToClient', ANNA, { name: 'April', sessions: '4' })
  expect(used()).toEqual([1, 1])
  // The voucher also stores the new day of a session that was moved.
  await server.owner.call('editMeetingDate', {
    _liveSessionId: second,
    _dateTime: new Date('2100-04-08T10:00Z'),
  })
  const [april] = db.Clients.findOne(ANNA)!.subscriptionData.sessionVouchers!
  expect(april!.redeemDates).toMatchObject([{ sessionDate: new Date('2100-04-08') }])

  // The session was paid with a voucher that has expired. So when the booking is canceled, the next voucher of the same
  // renewal gets one more session.
  transaction(() => db.LiveSessions.remove(first))
  const renewed = { renewalId: 'monthly', consumedSessions: 1 }
  transaction(() => {
    setVouchers(
      { ...voucher('new', renewed), consumedSessions: 0 },
      voucher('old', {
        ...renewed,
        expirationDate: '2001-01-01',
        redeemDates: [{ id: 'use' }],
      }) as SessionVoucher,
    )
    db.LiveSessions.change(second, draft => {
      draft.participantsLog = [{ clientId: ANNA, canceled: false, voucherId: 'old', redeemId: 'use' }]
    })
  })
  await server.owner.call('cancelLiveSessionClientVoucher', second, ANNA)
  const left = db.Clients.findOne(ANNA)!.subscriptionData.sessionVouchers!
  expect(left.map(each => [each.sessions, leftOf(each)])).toEqual([
    ['2', 3],
    ['2', 2],
  ])
})

it('uses a returned session to pay for a waiting place', async () => {
  transaction(() => {
    db.Clients.change(ANNA, ({ subscriptionData }) => {
      subscriptionData.sessionVouchers = [voucher('one', { sessions: '1' })]
    })
  })
  const [first, second] = [await makeSession(ANNA), await makeSession(ANNA)]
  const payer = (id: string) => session(id).participantsLog!.at(-1)!.voucherId
  expect([payer(first), payer(second), used()]).toEqual(['one', undefined, [1]])
  await server.owner.call('cancelLiveSessionClientVoucher', first, ANNA)
  expect([payer(first), payer(second), used()]).toEqual([undefined, 'one', [1]])
})

it('pays for a session that is moved to a day on which the voucher is valid', async () => {
  transaction(() => {
    db.Clients.change(ANNA, ({ subscriptionData }) => {
      subscriptionData.sessionVouchers = [voucher('february', { expirationDate: '2100-03-01' })]
    })
  })
  const id = await makeSession(ANNA)
  expect(used()).toEqual([0])
  await server.owner.call('editMeetingDate', { _liveSessionId: id, _dateTime: new Date('2100-02-20T10:00Z') })
  expect(used()).toEqual([1])
})

it('names the clients whose vouchers will not pay for a session before it is saved', async () => {
  const [CARL, DORA] = [clientId(7), clientId(8)]
  const renew = { renewEveryNumber: '1', renewPeriod: 'months' } as const
  const setVouchers = (id: string, ...vouchers: SessionVoucher[]) =>
    db.Clients.change(id, ({ subscriptionData }) => void (subscriptionData.sessionVouchers = vouchers))
  transaction(() => {
    setVouchers(ANNA, voucher('any', {}))
    setVouchers(BEN)
    setVouchers(CARL, voucher('usedUp', { consumedSessions: 2 }))
    setVouchers(DORA, voucher('nextComes', { consumedSessions: 2, renew, renewalId: 'monthly' }))
    const nextDay = '2100-02-15'
    const team = PROFESSIONAL
    db.VoucherRenewals.insert({
      _id: 'monthly',
      clientId: DORA,
      team,
      pack: { name: 'Mes', sessions: '2' },
      renew,
      nextDay,
      until: '9999-12-31',
    })
  })
  const nameOf = (id: string) => fullName(db.Clients.findOne(id)!)
  const meant = { participants: [ANNA, BEN, CARL, DORA], date, categorySession: { _id: sessionTypeId(0) } }
  const { count, names } = await server.owner.call('clientsWithoutVoucher', meant)
  expect([count, names.toSorted()]).toEqual([2, [nameOf(BEN), nameOf(CARL)].toSorted()])
  const _id = await makeSession(CARL)
  const left = await server.owner.call('clientsWithoutVoucher', { _id, ...meant })
  expect(left.names).toEqual([nameOf(BEN)])
  // Vouchers are calculated for five years, because calculating them for centuries would block the server.
  const farAway = { ...meant, participants: [DORA], date: new Date('2110-03-01T18:15:00Z') }
  expect(await server.owner.call('clientsWithoutVoucher', farAway)).toMatchObject({ count: 1 })

  // A colleague's client who already takes part does not need another voucher.
  transaction(() => {
    db.LiveSessions.change(_id, draft => (draft.owner = COLLABORATORS[0]!))
    db.Clients.change(CARL, ({ subscriptionData }) => (subscriptionData.collaboratorId = []))
  })
  const own = { _id, ...meant, participants: [CARL] }
  expect(await server.collaborator.call('clientsWithoutVoucher', own)).toMatchObject({ count: 0, names: [] })
})

it('keeps the places of clients of colleagues when a trainer chooses all clients, or a tag', async () => {
  const ids = [await makeSession(ANNA, BEN), await makeSession()] as const
  transaction(() => {
    for (const id of ids)
      db.LiveSessions.change(id, draft =>
        Object.assign(draft, { owner: COLLABORATORS[0]!, repeatSession: 'all' }),
      )
    for (const id of [ANNA, BEN])
      db.Clients.change(id, client => {
        client.tags = id === ANNA ? ['Grupo'] : []
        client.subscriptionData.collaboratorId = []
      })
  })
  const choose = async (choice: object, ...oldParticipants: string[]) => {
    const edit = { _liveSessionId: ids[0], _repeatSession: 'all', _participants: [], oldParticipants }
    await server.collaborator.call('updateRepeatSessions', { ...edit, ...choice })
    return ids.map(id => [ANNA, BEN].filter(client => session(id).participants!.includes(client)))
  }
  // Ben has booked the first date in the meantime.
  expect(await choose({ _inverseSearch: true }, ANNA)).toEqual([[ANNA, BEN], []])
  insertTags(PROFESSIONAL, 'Grupo')
  const tag = db.Tags.findOne({ name: 'Grupo' })!._id
  expect(await choose({ _clientsTag: [tag] }, ANNA, BEN)).toEqual([[ANNA], []])
})

it('stores which participants have come, and refuses other businesses', async () => {
  const id = await makeSession(ANNA)
  await server.owner.call('addLiveSessionClient', id, BEN)
  await server.owner.call('assistanceSessionBooked', id, [{ clientId: ANNA, assistance: false }])
  expect(session(id).participantsLog).toMatchObject([
    { clientId: ANNA, assistance: false },
    { clientId: BEN },
  ])
  const refused = server.stranger.call('assistanceSessionBooked', id, [{ clientId: BEN, assistance: true }])
  expect(await codeOf(refused)).toBe('notFound')
})

it('names the clients who will get no mail if a session or its series is deleted', async () => {
  const [reached, without, unconfirmed] = [20, 21, 22].map(clientId) as [string, string, string]
  transaction(() => {
    db.Clients.change(without, ({ personalData }) => void delete personalData.email)
    const { email } = db.Clients.findOne(unconfirmed)!.personalData
    db.Users.insert({ email: email!, unconfirmed: true, roles: ['client'] })
  })
  const clientsIds = [reached, without, unconfirmed]
  const [first, other, past] = [
    await makeSession(reached),
    await makeSession(without),
    await makeSession(unconfirmed),
  ]
  transaction(() => {
    for (const id of [first, other, past])
      db.LiveSessions.change(id, draft => (draft.repeatSession = 'weekly'))
    db.LiveSessions.change(past, draft => (draft.date = new Date('2020-01-01')))
  })
  const ask = (concerned: MethodArgs<'clientsWithoutMail'>[0]) =>
    server.owner.call('clientsWithoutMail', concerned)
  const nameOf = (id: string) => fullName(db.Clients.findOne(id)!)
  expect(await ask({ clientsIds })).toEqual([without, unconfirmed].map(nameOf))
  expect(await ask({ sessionIds: [first] })).toEqual([])
  expect(await ask({ sessionIds: [first], ofSeries: 'all' })).toEqual([nameOf(without)])
  transaction(() => db.LiveSessions.change(other, draft => (draft.date = new Date('2100-02-01'))))
  expect(await ask({ sessionIds: [first], ofSeries: 'following' })).toEqual([])
  expect(await codeOf(server.stranger.call('clientsWithoutMail', { sessionIds: [other] }))).toBe('notFound')
})

it('lists the chosen clients in a reminder that was for all clients except some', async () => {
  const { owner } = server
  const reminder = { title: 'Fotos', date, duration: 0, participants: [ANNA] }
  const _id = await owner.call('createReminder', { reminder })
  transaction(() => db.Reminders.change(_id, draft => void (draft.inverseSearch = true)))
  await owner.call('editReminder', { reminder: { _id, participants: [ANNA, BEN] }, oldParticipants: [ANNA] })
  expect(db.Reminders.findOne(_id)).toMatchObject({ participants: [ANNA, BEN], inverseSearch: false })
})

it('lists booked, waiting and canceled clients, and finds them by name', async () => {
  const { owner } = server
  const id = await makeSession(ANNA, BEN)
  await owner.call('cancelLiveSessionClientVoucher', id, BEN)
  const listed = async (tab: SessionTab, search = '') => {
    const end = await owner.subscribe('clientsAssignedSessions', 20, search, tab, id)
    const ids = owner.documents('Clients').map(({ _id }) => _id)
    end()
    return ids
  }
  expect([await listed('booked'), await listed('canceled')]).toEqual([[ANNA], [BEN]])
  expect(owner.counts).toMatchObject({ booked: 1, canceled: 1, queue: 0 })
  const { name, surname } = db.Clients.findOne(BEN)!.personalData
  expect(await listed('all', `${surname} ${name}`)).toEqual([BEN])

  const waiting = [clientId(9), clientId(8), clientId(10)]
  transaction(() => {
    for (const _id of waiting) db.Clients.change(_id, client => void (client.userId = `user of ${_id}`))
    db.LiveSessions.change(id, draft => void (draft.clientsQueue = waiting.map(_id => `user of ${_id}`)))
  })
  expect(await listed('queue')).toEqual(waiting)
})

it('shows the tags of participants only to team members who look after them', async () => {
  transaction(() =>
    db.Clients.change(ANNA, draft => {
      draft.tags = ['fuerza']
      draft.subscriptionData.collaboratorId = []
    }),
  )
  const id = await makeSession(ANNA)
  const tagsFor = async (member: typeof server.owner) => {
    const end = await member.subscribe('clientsAssignedSessions', 20, '', 'booked', id)
    const tags = member.documents('Clients').map(client => client.tags)
    end()
    return tags
  }
  expect(await tagsFor(server.owner)).toEqual([['fuerza']])
  expect(await tagsFor(server.collaborator)).toEqual([undefined])
})

it('keeps clients who have booked in the meantime when a series is edited', async () => {
  const { owner } = server
  const CARL = clientId(7)
  const ids = [await makeSession(ANNA, BEN), await makeSession(ANNA)] as const
  transaction(() => {
    for (const id of ids) db.LiveSessions.change(id, draft => void (draft.repeatSession = 'weekly'))
  })
  await owner.call('assistanceSessionBooked', ids[0], [{ clientId: ANNA, assistance: true }])
  await owner.call('addLiveSessionClient', ids[1], CARL)
  await owner.call('updateRepeatSessions', {
    _liveSessionId: ids[0],
    _repeatSession: 'weekly',
    _title: 'Fuerza',
    _participants: [ANNA, clientId(8)],
    oldParticipants: [ANNA, BEN],
  })
  expect(ids.map(id => [session(id).title, session(id).participants])).toEqual([
    ['Fuerza', [ANNA, clientId(8)]],
    ['Fuerza', [ANNA, CARL, clientId(8)]],
  ])
  expect(session(ids[0]).participantsLog).toMatchObject([{ clientId: ANNA, assistance: true }, {}, {}])
})

it('counts clients who have booked in the meantime when it checks the limit for a series', async () => {
  const { owner } = server
  const [CARL, DORA] = [clientId(7), clientId(8)]
  const ids = [await makeSession(ANNA), await makeSession(ANNA)] as const
  transaction(() => {
    for (const id of ids) db.LiveSessions.change(id, draft => void (draft.repeatSession = 'twice'))
  })
  const edit = { _id: ids[0], limit: 2, oldParticipants: [ANNA] }
  const over = (...participants: string[]) =>
    owner.call('datesOverLimit', { ...edit, participants, seriesId: 'twice' })
  expect(await over(ANNA, BEN)).toEqual({ dates: 0, most: 0 })
  await owner.call('addLiveSessionClient', ids[1], CARL)
  expect(await over(ANNA, BEN)).toEqual({ dates: 1, most: 3, limit: 2 })
  expect(await over(BEN, DORA)).toEqual({ dates: 1, most: 3, limit: 2 })
  // The second date has a smaller room.
  await owner.call('updateRepeatSessions', {
    _liveSessionId: ids[0],
    _repeatSession: 'twice',
    _sessionLimit: 5,
  })
  await owner.call('editMeeting', { _liveSessionId: ids[1], _sessionLimit: 2 })
  edit.limit = 5
  expect(await over(ANNA, BEN)).toEqual({ dates: 1, most: 3, limit: 2 })
  expect(await owner.call('datesOverLimit', { ...edit, participants: [ANNA, BEN] })).toMatchObject({
    dates: 0,
  })
})

/** Returns a function that returns the new mails to a client, including mails that are sent with a delay. */
const newMailsTo = (id: string) => {
  const { email } = db.Clients.findOne(id)!.personalData
  inAMinute(runDueWork)
  const before = db.Outbox.count({ to: email })
  return () => {
    inAMinute(runDueWork)
    return db.Outbox.find({ to: email }).slice(before)
  }
}

it('sends one mail about a place in all sessions of a series', async () => {
  const ids = [await makeSession(ANNA), await makeSession(ANNA), await makeSession()]
  transaction(() => {
    for (const id of ids) db.LiveSessions.change(id, draft => void (draft.repeatSession = 'told'))
  })
  const [anna, ben] = [newMailsTo(ANNA), newMailsTo(BEN)]
  await server.owner.call('updateRepeatSessions', {
    _liveSessionId: ids[0]!,
    _repeatSession: 'told',
    _participants: [BEN],
    oldParticipants: [ANNA],
  })
  expect([anna(), ben()].map(letters => letters.map(({ text }) => text))).toEqual([
    [expect.stringContaining('Tampoco la tienes en otra sesión más')],
    [expect.stringContaining('otras 2 fechas')],
  ])
})

it('cancels the places of a client whom the trainer archives, with one mail, but not those of one who is archived automatically', async () => {
  const { owner } = server
  transaction(() => {
    for (const id of [ANNA, BEN])
      db.Clients.change(id, ({ subscriptionData }) => (subscriptionData.status = 'activeGuest'))
  })
  const [first, second] = [await makeSession(ANNA, BEN), await makeSession(ANNA)]
  transaction(() => db.LiveSessions.change(second, draft => void (draft.title = 'Yoga')))
  expect(await owner.call('countPlacesToCome', ANNA)).toBe(2)
  const anna = newMailsTo(ANNA)
  await owner.call('archiveClient', { clientId: ANNA })
  expect([first, second].map(id => session(id).participants)).toEqual([[BEN], []])
  expect(anna().map(({ subject }) => subject)).toEqual(['Tu reserva se ha cancelado'])

  const mailsBefore = db.Outbox.count({ subject: /tiene sesiones pendientes/ })
  transaction(() => archiveAfter(BEN, new Date()))
  inAMinute(runDueWork)
  expect(db.Clients.findOne(BEN)!.subscriptionData.archived).toBe(true)
  expect(session(first).participants).toEqual([BEN])
  expect(db.Outbox.count({ subject: /tiene sesiones pendientes/ })).toBe(mailsBefore + 1)

  // Archived clients get no place in a copy of the session.
  const copied = { _liveSessionId: first, _dateTime: date, duplicate: true }
  expect(await owner.call('editMeetingDate', copied)).toMatchObject({ participants: [] })
})
