import { afterAll, beforeAll, expect, it } from 'vitest'
import type { MethodArgs } from '@/both/contract'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { afterCommit, db, transaction, type Change } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const start = new Date('2100-03-01T18:15:00Z')
const meeting = (...participants: string[]): MethodArgs<'createMeeting'>[0] => ({
  _tagsSelected: 'public',
  _dateForCalEvent: start,
  _dateTime: start,
  _liveSessionPayload: {
    title: 'Técnica de sentadilla',
    duration: 45,
    sessionType: 'online',
    url: 'https://meet.example.com/1',
    sessionSource: 'live',
    categorySession: { _id: sessionTypeId(0) },
    participants,
  },
})
const eventsOf = (sessionId: string) =>
  db.CalEvents.find({ 'payload._id': sessionId, removed: { $ne: true } })

it('adds a session to the calendars of its participants, and updates them when it changes', async () => {
  const { owner } = server
  const _liveSessionId = await owner.call('createMeeting', meeting(clientId(0), clientId(4)))
  const [first, second] = eventsOf(_liveSessionId)
  expect(eventsOf(_liveSessionId)).toHaveLength(2)
  expect(first).toMatchObject({
    date: start,
    title: 'Técnica de sentadilla',
    payload: { joinURL: 'https://meet.example.com/1', source: 'live', duration: 45 },
  })

  const _dateTime = new Date('2100-03-02T18:15:00Z')
  expect(await owner.call('editMeeting', { _liveSessionId, _title: 'Otra' })).toBe('noDate')
  expect(await owner.call('editMeeting', { _liveSessionId, _dateTime })).toMatchObject({ title: 'Otra' })
  for (const event of eventsOf(_liveSessionId)) {
    expect(event).toMatchObject({
      date: _dateTime,
      title: 'Otra',
      payload: { date: _dateTime, duration: 45 },
    })
  }

  // A completed event stays on the client's calendar, even if the session is deleted.
  transaction(() => db.CalEvents.change(second!._id, event => (event.completed = true)))
  await owner.call('removeEventToClient', { _id: first!._id })
  expect(db.LiveSessions.findOne(_liveSessionId)).toMatchObject({
    participants: [second!.clientId],
    participantsLog: [{ clientId: first!.clientId, canceled: true }, { canceled: false }],
  })
  await owner.call('deleteMeeting', _liveSessionId)
  expect(eventsOf(_liveSessionId).map(({ _id }) => _id)).toEqual([second!._id])
})

it('names only one client on each calendar, and writes only the calendars of clients who join or leave', async () => {
  const { owner } = server
  const [leaving, ...staying] = [clientId(0), clientId(4), clientId(5)] as const
  const id = await owner.call('createMeeting', meeting(leaving, ...staying))
  const named = () => eventsOf(id).map(({ clientId, payload }) => [clientId, payload!.participants])
  expect(named()).toEqual([leaving, ...staying].map(client => [client, [client]]))

  const touched: Change[] = []
  const forget = afterCommit(changes => touched.push(...changes))
  await owner.call('cancelLiveSessionClientVoucher', id, leaving)
  forget()
  const events = touched.filter(({ collection }) => collection === 'CalEvents')
  expect(events.map(({ after }) => after)).toMatchObject([{ clientId: leaving, removed: true }])
  expect(named()).toEqual(staying.map(client => [client, [client]]))
  await owner.call('deleteMeeting', id)
})

it('lets collaborators manage only their own sessions, and other businesses none', async () => {
  const { owner, collaborator, stranger } = server
  const own = await owner.call('createMeeting', meeting())
  const led = await owner.call('createMeeting', { ...meeting(), _profId: COLLABORATORS[0] })
  expect(await codeOf(collaborator.call('deleteMeeting', own))).toBe('notAllowed')
  const forOwner = collaborator.call('createMeeting', { ...meeting(), _profId: PROFESSIONAL })
  expect(await codeOf(forOwner)).toBe('notAllowed')
  expect(await codeOf(stranger.call('deleteMeeting', own))).toBe('notFound')
  expect(await codeOf(stranger.call('createMeeting', meeting(clientId(0))))).toBe('notAllYours')
  await collaborator.call('deleteMeeting', led)
  await owner.call('deleteMeeting', own)
})

it('delivers the client of a session with one participant, if the trainer may see that client', async () => {
  const { owner, collaborator } = server
  const ofOthers = db.Clients.findOne({
    'subscriptionData.professionalId': PROFESSIONAL,
    'subscriptionData.collaboratorId': { $ne: COLLABORATORS[0] },
  })!
  await owner.call('createMeeting', { ...meeting(ofOthers._id), _profId: COLLABORATORS[0] })
  const shown = [COLLABORATORS[0]!]
  const [from, until] = [new Date('2100-03-01'), new Date('2100-03-02')]
  for (const [who, isNamed] of [
    [owner, true],
    [collaborator, false],
  ] as const) {
    const lists = [
      () => who.subscribe('allLiveSessionsByMonth', from, until, shown),
      () => who.subscribe('allLiveSessions', true, 1000, shown),
    ]
    for (const subscribe of lists) {
      const end = await subscribe()
      expect(who.documents('LiveSessions').map(({ participants }) => participants)).toContainEqual([
        ofOthers._id,
      ])
      expect(who.documents('Clients').some(({ _id }) => _id === ofOthers._id)).toBe(isNamed)
      end()
    }
  }
})

it('lists current and future sessions with the earliest first, and past ones with the latest first', async () => {
  const { owner } = server
  const hours = { 'the day before': -30, earlier: -3, running: -0.5, next: 2 }
  transaction(() => {
    for (const [title, from] of Object.entries(hours)) {
      const date = new Date(Date.now() + from * 3_600_000)
      db.LiveSessions.insert({ owner: PROFESSIONAL, title, date, duration: 60, sessionType: 'online' })
    }
  })
  const listed = async (isFuture: boolean) => {
    const end = await owner.subscribe('allLiveSessions', isFuture, 1000, [PROFESSIONAL])
    const titles = owner.documents('LiveSessions').map(({ title }) => String(title))
    end()
    return titles.filter(title => title in hours)
  }
  expect(await listed(true)).toEqual(['running', 'next'])
  expect(await listed(false)).toEqual(['earlier', 'the day before'])
})
