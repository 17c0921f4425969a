import { afterAll, beforeAll, expect, it } from 'vitest'
import type { MethodArgs } from '@/both/contract'
import type { SentAppointment } from '@/both/contract/appointments'
import { ACCOUNTS, CLIENT, clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { db, transaction } from '../../store/store'
import { codeOf, inAMinute, insertTags, startTeamServer, type TestClient } from '../../testing'
import { runDueWork } from '../../work/dueWork'
import { findShownSessions } from './openSessions'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const minutes = (number: number) => ({ number, prev: 'minutes' as const, type: 'preset' as const })
const offered = (owner = PROFESSIONAL): SentAppointment => ({
  title: 'Técnica de carrera',
  owner,
  sessionType: 'face2face',
  categorySession: { _id: sessionTypeId(0) },
  date: {
    type: 'datesInterval',
    dates: { startDate: new Date('2100-01-01'), endDate: new Date('2100-12-31') },
  },
  duration: minutes(60),
  slots: Array.from({ length: 7 }, (_, position) => ({
    position,
    selected: true,
    slots: [{ start: '09:00', end: '11:00' }],
  })),
  tags: 'public',
})
const START = new Date('2100-03-09T23:00:00Z')
const free = async (who: TestClient, offerId: string) =>
  (await who.call('getAvailableSpots', { _appointment: { _id: offerId }, _date: START })).filtered.map(
    ({ startHour }) => startHour,
  )
const book = (who: TestClient, offerId: string, start: Date, _selectedVoucher?: string) =>
  who.call('createMeeting', {
    _selectedVoucher,
    _appointment: offerId,
    _tagsSelected: 'public',
    _liveSessionPayload: {
      title: 'Gratis',
      duration: 600,
      sessionType: 'online',
      categorySession: { _id: sessionTypeId(1) },
      participants: [clientId(7)],
    },
    _dateForCalEvent: start,
    _dateTime: start,
  })

const meeting: MethodArgs<'createMeeting'>[0] = {
  _tagsSelected: 'public',
  _dateForCalEvent: START,
  _dateTime: START,
  _liveSessionPayload: {
    title: 'Técnica',
    duration: 45,
    sessionType: 'face2face',
    participants: [],
    public: true,
    categorySession: { _id: sessionTypeId(0) },
  },
}

it('returns the days that have a free hour', async () => {
  const offerId = await server.owner.call('createAppointment', { appointment: offered() })
  const next = new Date(START.getTime() + 24 * 3_600_000)
  const ask = () =>
    server.client.call('getFreeDays', { _appointment: { _id: offerId }, _dates: [START, next] })
  expect(await ask()).toEqual([START, next])
  const morning = { title: 'Médico', date: new Date('2100-03-10T07:30Z'), duration: 180 }
  const taken = await server.owner.call('createPrivateEvent', morning)
  expect(await ask()).toEqual([next])
  await server.owner.call('deletePrivateEvent', taken)
})

it('gives an hour to only one of two clients, and offers it again after a cancellation', async () => {
  const { owner, client } = server
  const other = db.Users.findOne(db.Clients.findOne(clientId(5))!.userId ?? '')
  const second = await server.connectAs(other?.email ?? ACCOUNTS.client)
  const offerId = await owner.call('createAppointment', { appointment: offered() })
  const [nine, ten] = await free(client, offerId)
  const answers = await Promise.all([
    codeOf(book(client, offerId, nine!)),
    codeOf(book(second, offerId, nine!)),
  ])
  expect(answers.sort()).toEqual(['done', 'slotTaken'])
  expect(await free(client, offerId)).toEqual([ten])
  expect(await codeOf(book(client, offerId, new Date(ten!.getTime() + 60_000)))).toBe('slotTaken')

  const session = db.LiveSessions.findOne({ fromAppointment: offerId, removed: false })!
  expect(session).toMatchObject({ title: 'Técnica de carrera', duration: 60, owner: PROFESSIONAL })
  const [booked] = session.participants!
  inAMinute(runDueWork)
  const news = db.Outbox.find({ to: ACCOUNTS.professional }).at(-1)
  expect(news).toMatchObject({
    subject: expect.stringMatching(/ ha reservado una hora$/),
    text: expect.stringContaining('«Técnica de carrera»: miércoles, 10 mar 2100, 09:00–10:00.'),
  })
  const who = booked === CLIENT ? client : second
  await who.call('removeParticipantLiveSession', session._id, booked!, false, true)
  expect(await free(client, offerId)).toEqual([nine, ten])

  // The client has canceled the hour, and books it again at once. The trainer gets no notice.
  const countNews = () => [
    db.Outbox.count({ to: ACCOUNTS.professional }),
    db.Messages.count({ 'from._id': booked }),
  ]
  const before = countNews()
  const again = await book(who, offerId, nine!)
  inAMinute(runDueWork)
  expect(countNews()).toEqual(before)
  await who.call('removeParticipantLiveSession', again, booked!, false, true)
})

it('tells both trainers when a client cancels an hour with one, and books the same hour with the other', async () => {
  const { owner, client } = server
  const [first, other] = [
    await owner.call('createAppointment', { appointment: offered() }),
    await owner.call('createAppointment', { appointment: offered(COLLABORATORS[0]) }),
  ]
  const [nine] = await free(client, first)
  const canceled = await book(client, first, nine!)
  inAMinute(runDueWork)
  const messages = { 'to._id': PROFESSIONAL, canceledSession: true }
  const booked = { to: ACCOUNTS.collaborator, subject: /ha reservado una hora$/ }
  const before = [db.Messages.count(messages), db.Outbox.count(booked)]
  await client.call('removeParticipantLiveSession', canceled, CLIENT, false, true)
  const again = await book(client, other, nine!)
  inAMinute(runDueWork)
  expect([db.Messages.count(messages), db.Outbox.count(booked)]).toEqual(before.map(count => count + 1))
  await client.call('removeParticipantLiveSession', again, CLIENT, false, true)
})

it.each<[string, (sessionId: string) => Promise<unknown>]>([
  ['removes the client', id => server.owner.call('cancelLiveSessionClientVoucher', id, CLIENT)],
  [
    'saves the session without participants',
    id => server.owner.call('editMeeting', { _liveSessionId: id, _participants: [] }),
  ],
])('offers an hour again when the trainer %s', async (_how, empty) => {
  const offerId = await server.owner.call('createAppointment', { appointment: offered() })
  const before = await free(server.client, offerId)
  const sessionId = await book(server.client, offerId, before[0]!)
  expect(await free(server.client, offerId)).toEqual(before.slice(1))
  const to = db.Clients.findOne(CLIENT)!.personalData.email
  const isLost = { to, subject: 'Tu reserva se ha cancelado' }
  const mailsBefore = db.Outbox.count(isLost)
  await empty(sessionId)
  expect(await free(server.client, offerId)).toEqual(before)
  inAMinute(runDueWork)
  expect(db.Outbox.count(isLost)).toBe(mailsBefore + 1)
})

it('keeps a booked hour taken when a colleague takes over the offer or the session', async () => {
  const { owner, client } = server
  const [ill, colleague] = COLLABORATORS as [string, string]
  const offerId = await owner.call('createAppointment', { appointment: offered(ill) })
  const [nine, ten] = await free(client, offerId)
  const sessionId = await book(client, offerId, nine!)
  await owner.call('updateAppointment', { appointment: { ...offered(colleague), _id: offerId } })
  expect(await free(client, offerId)).toEqual([ten])
  await owner.call('editMeeting', { _liveSessionId: sessionId, profId: PROFESSIONAL })
  expect(await free(client, offerId)).toEqual([ten])
  await client.call('removeParticipantLiveSession', sessionId, CLIENT, false, true)
  expect(await free(client, offerId)).toEqual([nine, ten])
})

it('keeps the time around a booked hour free in other offers, too', async () => {
  const { owner, client } = server
  const rested = { ...offered(), durationAfter: minutes(15) }
  const [first, other] = [
    await owner.call('createAppointment', { appointment: rested }),
    await owner.call('createAppointment', { appointment: offered() }),
  ]
  const [nine, ten] = await free(client, other)
  expect(ten).toBeDefined()
  const sessionId = await book(client, first, nine!)
  expect(await free(client, other)).toEqual([])
  await client.call('removeParticipantLiveSession', sessionId, CLIENT, false, true)
})

it('keeps the hours in their time zone when the trainer travels', async () => {
  const { owner, client } = server
  const _id = await owner.call('createAppointment', { appointment: offered() })
  const before = await free(client, _id)
  const { userId } = db.Professionals.findOne(PROFESSIONAL)!
  const use = { userId: userId!, date: new Date(), timeZone: 'Pacific/Auckland' }
  const activity = transaction(() => db.Activity.insert(use))
  const { startDate, endDate } = offered().date.dates
  const dates = { startDate, endDate, startDay: '2100-02-01', endDay: '2100-03-10' }
  const changed = {
    ...offered(),
    joinURL: 'https://meet.example.com/run',
    date: { ...offered().date, dates },
  }
  await owner.call('updateAppointment', { appointment: { ...changed, _id }, start: offered() })
  expect(await free(client, _id)).toEqual(before)
  expect(db.Appointments.findOne(_id)!.date.dates).toEqual({
    startDate: new Date('2100-01-31T23:00Z'),
    endDate: new Date('2100-03-10T22:59:59.999Z'),
  })
  // Clients only get the link to the meeting once they have booked.
  await client.subscribe('publicFutureAppointmentsForClient', 100)
  const shown = client.documents('Appointments').find(offer => offer._id === _id)
  expect(shown).toMatchObject({ title: changed.title })
  expect(shown).not.toHaveProperty('joinURL')
  transaction(() => db.Activity.remove(activity))
})

it('lets collaborators offer and change only their own hours', async () => {
  const { owner, collaborator, client } = server
  const [own, colleague] = COLLABORATORS as [string, string]
  expect(await codeOf(collaborator.call('createAppointment', { appointment: offered(colleague) }))).toBe(
    'notAllowed',
  )
  const _id = await collaborator.call('createAppointment', { appointment: offered(own) })
  const ofOwner = await owner.call('createAppointment', { appointment: offered() })
  expect(await codeOf(collaborator.call('deleteAppointment', { _id: ofOwner }))).toBe('notAllowed')
  await owner.call('activeAppointment', { _id, _active: false })
  expect(await codeOf(free(client, _id))).toBe('notFound')
  const start = offered(own)
  const onDay = (position: number, hour: string) =>
    start.slots.with(position, { position, selected: true, slots: [{ start: hour, end: '20:00' }] })
  // The owner and the collaborator change the hours of different days at the same time.
  await owner.call('updateAppointment', { appointment: { ...start, _id, slots: onDay(0, '10:00') }, start })
  await collaborator.call('updateAppointment', {
    appointment: { ...start, _id, title: 'Series', slots: onDay(2, '12:00') },
    start,
  })
  const offer = db.Appointments.findOne(_id)!
  expect(offer).toMatchObject({ title: 'Series', active: false })
  expect(offer.slots.slice(0, 3).map(({ slots }) => slots[0]!.start)).toEqual(['10:00', '09:00', '12:00'])
})

it('lets collaborators withdraw their own hours after they have lost the permission to offer them', async () => {
  const { collaborator } = server
  const _id = await collaborator.call('createAppointment', { appointment: offered(COLLABORATORS[0]) })
  const allow = (accessSessions: boolean) =>
    transaction(() =>
      db.Professionals.change(
        PROFESSIONAL,
        ({ preferences }) => (preferences!.colab!.accessSessions = accessSessions),
      ),
    )
  allow(false)
  await collaborator.call('activeAppointment', { _id, _active: false })
  expect(await codeOf(collaborator.call('activeAppointment', { _id, _active: true }))).toBe('notAllowed')
  await collaborator.call('deleteAppointment', { _id })
  allow(true)
})

it('shows an offer only to clients with its tags', async () => {
  const { owner, client } = server
  const _id = await owner.call('createAppointment', { appointment: offered() })
  transaction(() => db.Appointments.change(_id, offer => void (offer.tags = ['nobody has this tag'])))
  expect(await codeOf(free(client, _id))).toBe('notFound')
})

it('keeps a deleted tag in offers and sessions that have it, and refuses it for new ones', async () => {
  const { owner } = server
  insertTags(PROFESSIONAL, 'mañanas', 'rodilla')
  const tags = ['mañanas', 'rodilla'].map(name => db.Tags.findOne({ name })!._id)
  const offer = { ...offered(), tags, tagsLogic: 'and' } as const
  const _id = await owner.call('createAppointment', { appointment: offer })
  const terms = { _tagsSelected: tags, _tagsLogic: 'and' } as const
  const session = { ...meeting, ...terms }
  const _liveSessionId = await owner.call('createMeeting', session)
  await owner.call('deleteClientTags', { _tagId: tags[1]!, _profId: PROFESSIONAL, _type: 'client' })

  const appointment = { ...offer, _id, title: 'Otra' }
  await owner.call('updateAppointment', { appointment, start: offer })
  await owner.call('editMeeting', { _liveSessionId, _title: 'Otra', ...terms })
  expect(db.Appointments.findOne(_id)).toMatchObject({ title: 'Otra', tags })
  expect(db.LiveSessions.findOne(_liveSessionId)).toMatchObject({ title: 'Otra', tags })
  for (const call of [
    owner.call('createAppointment', { appointment: offer }),
    owner.call('createMeeting', session),
  ])
    expect(await codeOf(call)).toBe('tagDeleted')
})

it('refuses hours that overlap', async () => {
  const offer = offered()
  offer.slots[3]!.slots = [
    { start: '16:00', end: '18:00' },
    { start: '09:00', end: '16:30' },
  ]
  expect(await codeOf(server.owner.call('createAppointment', { appointment: offer }))).toBe('badHours')
})

it('hides the copy of a booked hour from other clients', async () => {
  const { owner, client } = server
  const offerId = await owner.call('createAppointment', { appointment: offered() })
  const [hour] = await free(client, offerId)
  const id = await book(client, offerId, hour!)
  const copied = { _liveSessionId: id, _dateTime: new Date('2100-05-05T16:00Z'), duplicate: true }
  const { _id } = await owner.call('editMeetingDate', copied)
  const others = db.Clients.findOne(clientId(5))!
  expect(findShownSessions(others, { _id })).toEqual([])
  expect(findShownSessions(db.Clients.findOne(CLIENT)!, { _id })).toHaveLength(1)
  for (const session of [id, _id]) await owner.call('deleteMeeting', session)
})

it('charges each hour once, even if the client cancels too late and books it again with a colleague', async () => {
  const { owner, client } = server
  transaction(() => {
    db.Professionals.change(PROFESSIONAL, professional => {
      professional.bookingPreferences = { limitTimeToCancel: true, minutesLimitCancel: 1e9 }
    })
    db.Clients.change(CLIENT, ({ subscriptionData }) => (subscriptionData.sessionVouchers = []))
  })
  const { id } = await owner.call('addSessionVoucherToClient', CLIENT, { name: 'Diez', sessions: '10' })
  const voucher = () => db.Clients.findOne(CLIENT)!.subscriptionData.sessionVouchers![0]!
  const offerId = await owner.call('createAppointment', { appointment: { ...offered(), useVoucher: true } })
  const [nine, ten] = await free(client, offerId)
  const first = await book(client, offerId, nine!, id)
  await client.call('removeParticipantLiveSession', first, CLIENT, false, false)
  const byColleague = { ...offered(COLLABORATORS[0]), useVoucher: true, _id: offerId }
  await owner.call('updateAppointment', { appointment: byColleague })
  const { filtered } = await client.call('getAvailableSpots', {
    _appointment: { _id: offerId },
    _date: START,
  })
  expect(filtered.map(({ isPaid }) => isPaid)).toEqual([true, undefined])
  const again = await book(client, offerId, nine!)
  expect(voucher()).toMatchObject({
    consumedSessions: 1,
    redeemDates: [{ professionalId: COLLABORATORS[0] }],
  })
  await owner.call('editMeetingDate', { _liveSessionId: again, _dateTime: ten! })
  await book(client, offerId, nine!, id)
  expect(voucher().consumedSessions).toBe(2)
})
