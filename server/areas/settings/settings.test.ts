import { afterAll, beforeAll, expect, it, test, vi } from 'vitest'
import { chatLimitsOf } from '@/both/chatLimits'
import type { Professional } from '@/both/contract/core'
import type { Workout } from '@/both/contract/workouts'
import { now, setNow } from '../../time/clock'
import { ACCOUNTS, clientId, COLLABORATORS, plannedIn, PROFESSIONAL } from '../../demo/core'
import { runDueWork } from '../../work/dueWork'
import { isPublic, callOutside } from '../../http/outside'
import { mailsNewestFirst } from '../../mails/outbox'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer, confirmFromMail } from '../../testing'
import { atLocal, dayIn } from '../../time/timeZones'
import { limitingChats } from './chatLimits'

vi.mock(import('../../http/outside'), async load => ({ ...(await load()), callOutside: vi.fn() }))

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const own = () => db.Professionals.findOne(PROFESSIONAL)!

it('stores changed settings, and keeps settings that are not sent', async () => {
  const { owner } = server
  await owner.call('bookingPreferences', { since: 'week', limitTimeCancel: 'false' })
  expect(own().bookingPreferences).toEqual({
    bookSince: 'week',
    limitTimeToSchedule: true,
    minutesLimitSchedule: 60,
    limitTimeToCancel: false,
    seeLimitForBook: true,
    seeSessionAttendees: 'all',
    startSessionNotify: false,
  })
  expect(await codeOf(owner.call('bookingPreferences', { limitTimeCancel: 'true' }))).toBe('noMinutes')
  const before = own().preferences!.colab
  const changes = [undefined, undefined, false] as const
  await owner.call('saveColabConfig', ...changes, ...(Array(7).fill(undefined) as []))
  expect(own().preferences!.colab).toEqual({ ...before, editUserInfo: false })
  await owner.call('printConfig', undefined, true)
  expect(own().preferences!.print).toEqual({ workout: true, nutriPlan: true })
  await owner.call('updateLogoOrImage', PROFESSIONAL, undefined, 'newLogo')
  await owner.call('updateLogoOrImage', PROFESSIONAL, 'newPhoto')
  expect(own().personalData!.images).toEqual({ logoId: 'newLogo', profileId: 'newPhoto' })
})

it('refuses a change if another user has changed the same setting', async () => {
  const { owner } = server
  await owner.call('termsCondProfessionals', 'example.com/terms')
  expect(own().preferences!.terms).toEqual({ terms: 'https://example.com/terms' })
  const outdated = owner.call('termsCondProfessionals', 'example.com/other', undefined, { terms: '' })
  expect(await codeOf(outdated)).toBe('changedMeanwhile')
  await owner.call('termsCondProfessionals', undefined, 'example.com/privacy', { privacy_policy: '' })
  expect(await codeOf(owner.call('termsCondProfessionals', 'javascript:alert(1)'))).toBe('badAddress')
  expect(own().preferences!.terms).toEqual({
    terms: 'https://example.com/terms',
    privacy_policy: 'https://example.com/privacy',
  })
})

it('changes the chat limits of existing clients only if requested', async () => {
  const limits = () => db.Clients.findOne(clientId(3))!.subscriptionData.configChat
  const limitedTo = (limitNumChat: number) => ({ limitChat: 'true', limitNumChat }) as const
  transaction(() =>
    db.Clients.change(clientId(3), ({ subscriptionData }) => {
      subscriptionData.configChat = { numLimitChat: 10, msgPendingSend: 4 }
    }),
  )
  const save = (limit: number, _updateAllClients: boolean) =>
    server.owner.call('chatPreferences', { _preferencesLimitChat: limitedTo(limit), _updateAllClients })
  const effective = () =>
    chatLimitsOf(db.Clients.findOne(clientId(5))!.subscriptionData.configChat, own()).numLimitChat
  transaction(() => db.Clients.change(clientId(5), draft => delete draft.subscriptionData.configChat))
  const before = effective()
  await save(20, false)
  await vi.waitFor(() => expect(effective(), 'a client without a limit keeps the former one').toBe(before))
  expect(own().preferences!.chat).toMatchObject({
    withAll: 'yes',
    preferencesLimitChat: { limitChat: 'true', limitNumChat: 20 },
  })
  expect(limits()).toEqual({ numLimitChat: 10, msgPendingSend: 4 })
  await save(20, true)
  await limitingChats.waitUntilDone(PROFESSIONAL)
  expect(limits(), 'the client has sent six messages').toEqual({ numLimitChat: 20, msgPendingSend: 14 })
  expect(db.Clients.findOne('strangerClient')!.subscriptionData.configChat).toBeUndefined()
})

it('adds measures to all clients, and keeps their own', async () => {
  const { owner } = server
  const metrics = () => db.Clients.findOne(clientId(0))!.evolution!.metrics!
  const before = metrics()
  const waist = { id: 'waist', name: 'Cintura', unit: 'cm', date: new Date() }
  await owner.call('newCustomMetricForProfessional', waist)
  await owner.call('newCustomMetricForProfessional', { ...waist, id: before[0]!.id })
  const known = { ...waist, id: 'known', name: ' pulso en Reposo', unit: 'ppm' }
  await owner.call('newCustomMetricForProfessional', known)
  await owner.call('updateCustomMetricForAllClients')
  await owner.call('updateCustomMetricForAllClients')
  expect(metrics()).toEqual([...before, expect.objectContaining({ id: 'waist', name: 'Cintura' })])
  const newcomer = { personalData: {}, subscriptionData: { professionalId: PROFESSIONAL } }
  const later = transaction(() => db.Clients.insert(newcomer as never))
  expect(db.Clients.findOne(later)!.evolution!.metrics!.map(({ id }) => id)).toContain('waist')
  await owner.call('deleteCustomMetricForProfessional', 'waist')
  expect(own().customMetrics).toHaveLength(2)
  expect(metrics()).toHaveLength(before.length + 1)
})

it('connects a marketing account, and sends the clients to it', async () => {
  const { owner } = server
  expect(await codeOf(owner.call('insertActiveCampaign', 'http://shop.example.com', 'secret'))).toBe(
    'badAddress',
  )
  const called = vi.mocked(callOutside)
  called.mockResolvedValueOnce(403).mockResolvedValueOnce(200)
  const connect = () => codeOf(owner.call('insertActiveCampaign', 'shop.example.com/', 'secret'))
  expect(await connect()).toBe('badKey')
  expect(own().personalData!.activeCampaign, 'stores no account that the service refuses').toBeUndefined()
  expect(await connect()).toBe('done')
  await owner.subscribe('professionalProfile')
  const [published] = owner.documents('Professionals') as Professional[]
  expect(published!.personalData!.activeCampaign).toEqual({ URL: 'https://shop.example.com' })
  called.mockRejectedValueOnce(new Error('ENOTFOUND')).mockResolvedValueOnce(403).mockResolvedValue(200)
  const synchronize = () => codeOf(owner.call('intergationActiveCampaign', PROFESSIONAL))
  expect([await synchronize(), await synchronize(), await synchronize()]).toEqual([
    'unreachable',
    'badKey',
    'done',
  ])
  const [address, headers, { contacts }] = called.mock.lastCall as [string, object, { contacts: object[] }]
  expect([address, headers]).toEqual([
    'https://shop.example.com/api/3/import/bulk_import',
    { 'Api-Token': 'secret' },
  ])
  expect(contacts).toContainEqual(expect.objectContaining({ email: ACCOUNTS.client }))
})

it('accepts only pixel ids that are valid in a web address', async () => {
  const { owner } = server
  await owner.call('insertPixelAds', ' aw-12_3 ')
  expect(own().personalData!.adsPixel).toBe('12_3')
  for (const typed of ['', 'AW-', '1/../2', '<b>'])
    expect(await codeOf(owner.call('insertPixelAds', typed)), typed).toBe('badPixel')
  expect(await codeOf(owner.call('insertPixelAds', 'AW-45', ''))).toBe('changedMeanwhile')
})

it('changes the email address for signing in, also in the collaborator’s profile', async () => {
  const { collaborator } = server
  expect(await codeOf(collaborator.call('addEmail', ACCOUNTS.client))).toBe('emailTaken')
  await collaborator.call('addEmail', 'Diego@Example.com')
  await confirmFromMail(collaborator, 'diego@example.com')
  const { userId, personalData } = db.Professionals.findOne(COLLABORATORS[0]!)!
  expect([db.Users.findOne(userId!)!.email, personalData!.email]).toEqual(Array(2).fill('diego@example.com'))
  const theme = { professionalId: COLLABORATORS[0]!, colorBackground: '#123456' }
  await collaborator.call('updateTheme', theme)
  expect(db.Professionals.findOne(COLLABORATORS[0]!)!.personalData!.colorBackground).toBeUndefined()
})

test('only hosts on the public internet can be called', () => {
  const inner =
    '127.0.0.1 10.1.2.3 169.254.169.254 192.168.1.1 ::1 ::ffff:127.0.0.1 fe80::1 fd00::1 2002:7f00:1:: x'
  expect(inner.split(' ').filter(isPublic)).toEqual([])
  expect(['93.184.216.34', '2606:4700::1111'].filter(isPublic)).toHaveLength(2)
})

it('hides planned days from clients as the owner has chosen, but never booked sessions', async () => {
  const { owner, client } = server
  const { date: inTenDays, day } = plannedIn(10)
  transaction(() => {
    const task = { clientId: clientId(0), professionalId: PROFESSIONAL, completed: false, removed: false }
    db.CalEvents.insert({ ...task, _id: 'later', type: 'cardio', title: 'Correr', day, date: inTenDays })
    db.CalEvents.insert({ ...task, _id: 'booked', type: 'liveSession', title: 'Yoga', date: inTenDays })
    db.CalEvents.insert({ ...task, _id: 'old', type: 'cardio', title: 'Nadar', ...plannedIn(-40) })
  })
  const seen = async () => {
    const end = await client.subscribe(
      'calEventsScheduleClient',
      clientId(0),
      plannedIn(-60).date,
      plannedIn(60).date,
    )
    const ids = client.documents('CalEvents').map(({ _id }) => _id)
    end()
    return ['later', 'booked', 'old'].filter(id => ids.includes(id))
  }
  expect(await seen()).toEqual(['later', 'booked', 'old'])
  await owner.call('visibleDaysProgram', 10)
  await owner.call('archiveConfig', true)
  expect(await seen()).toEqual(['booked'])
  await owner.call('visibleDaysProgram', 11)
  expect(await seen()).toEqual(['later', 'booked'])
})

it('sends one mail for several planned events, with the email address of the business', async () => {
  const { owner } = server
  await owner.call('updateAlternativeEmailPT', 'hola@moreno.example')
  await owner.call('notifyConfig', true)
  transaction(() => {
    for (const days of [1, 2, 3]) {
      const task = { clientId: clientId(0), professionalId: PROFESSIONAL, completed: false, removed: false }
      db.CalEvents.insert({ ...task, type: 'cardio', title: 'Correr', ...plannedIn(days) })
      const own = { ...task, clientId: clientId(1), byClient: true }
      db.CalEvents.insert({ ...own, type: 'cardio', title: 'Correr', ...plannedIn(days) })
    }
  })
  const mails = () =>
    mailsNewestFirst().filter(({ subject }) => subject.includes('novedades en tu calendario'))
  expect(mails()).toEqual([])
  setNow(new Date(Date.now() + 2 * 3_600_000))
  runDueWork()
  setNow(null)
  expect(mails()).toHaveLength(1)
  expect(mails()[0]!.text).toContain('hola@moreno.example')
})

it('reminds the participants once that a session begins', async () => {
  await server.owner.call('bookingPreferences', { startSessionNotify: true })
  const [session] = db.LiveSessions.find({ owner: PROFESSIONAL })
  const date = new Date(Date.now() + 5 * 3_600_000)
  transaction(() =>
    db.LiveSessions.insert({
      ...session!,
      _id: 'soon',
      title: 'Pilates en la playa',
      date,
      participants: [clientId(0)],
    }),
  )
  for (const minutes of [288, 294]) {
    setNow(new Date(Date.now() + minutes * 60_000))
    runDueWork()
  }
  setNow(null)
  const mails = mailsNewestFirst().filter(({ text }) => text.includes('Pilates en la playa'))
  expect(mails.map(({ subject }) => subject)).toEqual([
    'Tu sesión está a punto de empezar',
    'Tienes una sesión nueva',
  ])
})

it('lists only a collaborator’s own items if the owner has chosen this', async () => {
  const { owner, collaborator } = server
  const listed = async () => {
    const end = await collaborator.subscribe('allWorkouts', { page: 1, pageSize: 100 })
    const found = collaborator.documents('Workouts') as Workout[]
    end()
    return new Set(found.filter(workout => !workout.public).map(workout => workout.owner))
  }
  expect(await listed()).toContain(PROFESSIONAL)
  await owner.call('saveColabConfig', undefined, false, ...(Array(8).fill(undefined) as []))
  expect(await listed()).not.toContain(PROFESSIONAL)
})

it('sends a mail about planned events, unless all of them were removed or completed, or are still hidden', async () => {
  const { owner } = server
  // In the afternoon, because tasks without an hour are stored with noon as their time.
  setNow(atLocal(dayIn('Europe/Madrid'), 15, 'Europe/Madrid'))
  const task = { type: 'bodyStats', title: 'Medir la cintura' } as const
  const plan = (id: string, days = 0) =>
    owner.call('addEventsOnDays', [{ ...task, clientId: id }], [plannedIn(days)])
  const ids = [7, 8, 9, 10].map(clientId) as [string, string, string, string]
  const [notified, unaffected, later, done] = ids
  transaction(() => {
    db.Professionals.change(PROFESSIONAL, ({ preferences }) =>
      Object.assign(preferences!, { notifyCalEvent: true, programVisibleDays: 5 }),
    )
    // Only clients with an account get mails.
    for (const id of ids) db.Clients.change(id, client => (client.userId = id))
  })
  for (const id of [notified, notified, unaffected]) await plan(id)
  await plan(later, 20)
  await plan(done)
  const firstOf = (id: string) => db.CalEvents.findOne({ ...task, clientId: id })!._id
  for (const id of [notified, unaffected]) await owner.call('removeEventToClient', { _id: firstOf(id) })
  transaction(() => db.CalEvents.change(firstOf(done), event => void (event.completed = true)))
  setNow(new Date(+now() + 2 * 3_600_000))
  runDueWork()
  setNow(null)
  const emails = ids.map(id => db.Clients.findOne(id)!.personalData.email)
  const news = mailsNewestFirst().filter(({ subject }) => subject === 'Tienes novedades en tu calendario')
  expect(news.map(({ to }) => to).filter(to => emails.includes(to))).toEqual([emails[0]])
})

it('reminds clients once of a renewal: three days before, or when the server runs again', () => {
  const plan_name = 'Plan de otoño'
  const end = plannedIn(5).date
  transaction(() => {
    db.Professionals.change(PROFESSIONAL, ({ preferences }) => (preferences!.notifyRenewal = true))
    // The other clients will be archived on the day of the renewal, so that nothing is charged.
    for (const [at, archivedAt] of [undefined, end, new Date(+end + 3 * 3_600_000)].entries())
      db.Clients.change(clientId(at), client => {
        client.userId ??= client._id
        const paid = { status: 'active', plan_name, current_period_end: end, stripeSubscription: undefined }
        Object.assign(client.subscriptionData, paid, { archivedAt })
      })
  })
  const countMails = () => mailsNewestFirst().filter(({ text }) => text.includes(plan_name)).length
  const days = [1, 4, 4.5].map(count => {
    setNow(new Date(Date.now() + count * 24 * 3_600_000))
    runDueWork()
    return countMails()
  })
  setNow(null)
  expect(days).toEqual([0, 1, 1])
})
