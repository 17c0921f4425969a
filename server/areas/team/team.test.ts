import { afterAll, beforeAll, expect, it } from 'vitest'
import type { MethodArgs } from '@/both/contract'
import type { DayTask } from '@/both/contract/programs'
import { addWeek } from '@/both/programWeeks'
import { ACCOUNTS, COLLABORATORS, daysFromNow, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { now, setNow } from '../../time/clock'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const [DIEGO, HANNAH] = COLLABORATORS as [string, string]

it('lists the team only for its members', async () => {
  const { owner, collaborator, stranger, client, visitor } = server
  const { userId } = db.Professionals.findOne(PROFESSIONAL)!
  for (const who of [owner, collaborator])
    for (const selector of [{ userId: userId! }, { profId: PROFESSIONAL }]) {
      const team = await who.call('allCollaborators', selector)
      expect(team.map(({ _id }) => _id)).toEqual(COLLABORATORS)
    }
  expect(await stranger.call('allCollaborators', { profId: 'strangerProfessional' })).toEqual([])
  for (const who of [stranger, client, visitor])
    await expect(who.call('allCollaborators', { profId: PROFESSIONAL })).rejects.toThrow(
      /notAllowed|notSignedIn/,
    )
})

it('updates the author’s name in the library when a trainer changes it', () => {
  const ownerNames = (owner: string) =>
    new Set(db.Exercises.find({ owner }).map(({ ownerName }) => ownerName))
  const rename = (surname: string) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ personalData }) => (personalData!.surname = surname)),
    )
  const others = ownerNames(DIEGO)
  rename('Vidal')
  expect([ownerNames(PROFESSIONAL), ownerNames(DIEGO)]).toEqual([new Set(['Laura Vidal']), others])
  rename('Moreno Gil')
})

it('removes only collaborators without clients, and gives their work to the owner', async () => {
  const { owner, collaborator, stranger } = server
  expect(await codeOf(stranger.call('deleteCollaborator', DIEGO))).toBe('personGone')
  expect(await codeOf(owner.call('deleteCollaborator', PROFESSIONAL))).toBe('notAllowed')
  expect(await codeOf(owner.call('deleteCollaborator', DIEGO))).toBe('hasClients')

  const looksAfter = { 'subscriptionData.collaboratorId': DIEGO }
  const sessions = db.LiveSessions.find({ owner: DIEGO }).map(({ _id }) => _id)
  // The owner of the team leads the second session, but in the video meeting of Diego.
  const inRoom = [sessions[0]!, db.LiveSessions.findOne({ owner: PROFESSIONAL })!._id]
  const items = { removed: false, title: 'Reunión', date: daysFromNow(3), owner: DIEGO }
  const workout = { ...db.Workouts.findOne({ team: PROFESSIONAL })!, _id: 'by Diego', owner: DIEGO }
  transaction(() => {
    const rooms = {
      [DIEGO]: 'https://meet.example.com/diego',
      [PROFESSIONAL]: 'https://meet.example.com/laura',
    }
    for (const [_id, personalMeetingURL] of Object.entries(rooms))
      db.Professionals.change(_id, member => (member.zoomData = { personalMeetingURL }))
    for (const id of inRoom) db.LiveSessions.change(id, session => (session.joinURL = rooms[DIEGO]))
    db.Workouts.insert(workout)
    const online = { date: '10:00', duration: 60, sessionType: 'online', joinURL: rooms[DIEGO] } as const
    const task: DayTask = { type: 'liveSession', title: 'Técnica', session: { ...online, title: 'Técnica' } }
    const program = { weeks: addWeek([], [[task]]) }
    const ofTeam = db.Programs.findOne({ team: PROFESSIONAL })!
    db.Programs.insert({ ...ofTeam, _id: 'by Diego', owner: DIEGO, program })
    const group = { name: 'Running', owner: PROFESSIONAL, tags: 'all', collaboratorId: [DIEGO, HANNAH] }
    db.CommunityGroups.insert({ ...group, _id: 'by Diego' } as never)
    const withHannah = { _id: 'with Hannah', participants: [DIEGO, HANNAH], url: rooms[DIEGO] }
    db.CalEventsProf.insert({ ...items, ...withHannah } as never)
    db.CalEventsProf.insert({ ...items, _id: 'alone', participants: [DIEGO] } as never)
    db.Reminders.insert({
      ...items,
      _id: 'for clients',
      professionals: [DIEGO],
      participants: ['x'],
    } as never)
    const allButOne = { participants: ['x'], inverseSearch: true, clientsTag: ['sampleTag1'] }
    db.Reminders.insert({
      ...items,
      ...allButOne,
      _id: 'for his clients',
      professionals: [DIEGO, HANNAH],
    } as never)
    db.PrivateEvents.insert({ ...items, _id: 'doctor' } as never)
    const [archived, ...others] = db.Clients.find(looksAfter)
    db.Clients.change(archived!._id, ({ subscriptionData }) => (subscriptionData.archived = true))
    for (const { _id } of others)
      db.Clients.change(_id, ({ subscriptionData }) => (subscriptionData.collaboratorId = [PROFESSIONAL]))
  })
  await owner.call('deleteCollaborator', DIEGO)

  expect(await collaborator.closed, 'signed out').toBe(4401)
  expect(sessions.length).toBeGreaterThan(0)
  expect(sessions.every(id => db.LiveSessions.findOne(id)!.owner === PROFESSIONAL)).toBe(true)
  for (const id of inRoom) expect(db.LiveSessions.findOne(id)!.joinURL).toBe('https://meet.example.com/laura')
  expect(db.Workouts.findOne('by Diego')!.owner).toBe(PROFESSIONAL)
  expect(db.Programs.findOne('by Diego')!.program!.weeks[0]!.weekDays[0]!.dayTasks).toMatchObject([
    { session: { joinURL: 'https://meet.example.com/laura' } },
  ])
  expect(db.CommunityGroups.findOne('by Diego')!.collaboratorId).toEqual([HANNAH])
  expect(db.Clients.count(looksAfter)).toBe(0)
  const handedOver = { owner: PROFESSIONAL, removed: false }
  expect(db.CalEventsProf.findOne('with Hannah')).toMatchObject({
    ...handedOver,
    participants: [HANNAH],
    url: 'https://meet.example.com/laura',
  })
  expect(db.Reminders.findOne('for clients')).toMatchObject({ ...handedOver, professionals: [PROFESSIONAL] })
  await server.client.subscribe('clientReminders', now(), 100)
  const reminded = server.client.documents('Reminders').map(({ _id }) => _id)
  expect(reminded, 'shown to a client of a colleague').not.toContain('for his clients')
  expect([db.CalEventsProf.findOne('alone'), db.PrivateEvents.findOne('doctor')]).toMatchObject([
    { removed: true },
    { removed: true },
  ])
  const team = await owner.call('allCollaborators', { profId: PROFESSIONAL })
  expect(team.map(({ _id }) => _id)).toEqual(COLLABORATORS.slice(1))
  expect(await owner.call('formerCollaborators')).toEqual([DIEGO])
})

it('closes withdrawn and expired invitations to the team', async () => {
  const { owner, stranger, visitor } = server
  const _guest = { email: 'ada@example.com', name: 'ADA', surname: 'GIL', type: 'collaborator' } as const
  const invite = async () => (await owner.call('addGuest', { _guest })).url.split('/').at(-1)!
  const isOpen = async (id: string) => {
    await visitor.subscribe('guestExposed', id)
    return visitor.documents('Guests').some(({ _id }) => _id === id)
  }
  const withdrawn = await invite()
  await stranger.call('withdrawInvitation', withdrawn)
  expect(await isOpen(withdrawn)).toBe(true)
  await owner.call('withdrawInvitation', withdrawn)
  expect(await isOpen(withdrawn)).toBe(false)

  const unread = await invite()
  expect(await invite(), 'the link is the same in all mails').toBe(unread)
  setNow(new Date(now().getTime() + 14 * 24 * 3_600_000))
  expect(await isOpen(unread)).toBe(false)
  await owner.subscribe('allGuests', 'collaborator')
  expect(owner.documents('Guests').find(({ _id }) => _id === unread)).not.toHaveProperty('url')
  expect([await isOpen(await invite()), await isOpen(unread)]).toEqual([true, false])
  setNow(null)
})

it('lets a former collaborator join again with the same email address', async () => {
  const { owner, visitor } = server
  const email = ACCOUNTS.collaborator
  const guest = { email, name: 'DIEGO', surname: 'NAVARRO', type: 'collaborator' } as const
  const { url } = await owner.call('addGuest', { _guest: guest })

  const guestId = url.split('/').at(-1)!
  expect(await visitor.call('checkValidEmail', { email })).toBe(true)
  await visitor.call('userSignup', email, 'a new password')
  const info: MethodArgs<'createCollaborator'>[0] = {
    guestId,
    personalData: { name: 'DIEGO', surname: 'NAVARRO', email, images: { profileId: null } },
    subscriptionData: {
      teamProfessional: PROFESSIONAL,
      status: 'active',
      compliance: { day: 0, week: 0, month: 0 },
    },
    notifications: { chat: false, tasks: false },
    preferences: { settings: { language: 'es' } },
  }
  await visitor.call('createCollaborator', info, db.Guests.findOne(guestId)!, email, 'collaborator')
  await visitor.call('signIn', email, 'a new password')
  const team = await owner.call('allCollaborators', { profId: PROFESSIONAL })
  expect(team.map(({ personalData }) => personalData?.email)).toContain(email)
})

it('assigns clients without a trainer to the owner when the last collaborator is removed', async () => {
  const { owner } = server
  const ofTeam = { 'subscriptionData.professionalId': PROFESSIONAL }
  transaction(() => {
    for (const { _id } of db.Clients.find(ofTeam))
      db.Clients.change(_id, ({ subscriptionData }) => (subscriptionData.collaboratorId = []))
  })
  const countOwn = () => db.Clients.count({ ...ofTeam, 'subscriptionData.collaboratorId': PROFESSIONAL })
  const [first, ...others] = await owner.call('allCollaborators', { profId: PROFESSIONAL })
  await owner.call('deleteCollaborator', first!._id)
  expect(countOwn()).toBe(0)
  for (const { _id } of others) await owner.call('deleteCollaborator', _id)
  expect(countOwn()).toBe(db.Clients.count(ofTeam))
})
