import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SessionFilter } from '@/both/contract/agenda'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { PrivateEvent } from '@/both/contract/teamItems'
import { CLIENT, clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { runDueWork } from '../../work/dueWork'
import { db, transaction } from '../../store/store'
import { codeOf, inAMinute, startTeamServer, type TestClient } from '../../testing'
import { moveTrainerTo } from '../../testingPlans'
import { dayIn } from '../../time/timeZones'
import { timeText } from './sessionMails'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const [DIEGO, HANNAH] = COLLABORATORS as [string, string]
const timezone = 'Europe/Madrid'
/** Two Mondays at ten in Madrid, before and after the clocks change to summer time. */
const MONDAYS = [new Date('2100-03-22T09:00Z'), new Date('2100-03-29T08:00Z')] as const
const NEXT_DAYS = [new Date('2100-03-23T10:00Z'), new Date('2100-03-30T09:00Z')]
const datesOf = (ids: string[], table: 'CalEventsProf' | 'Reminders' | 'PrivateEvents') =>
  ids.map(id => db[table].findOne(id)!.date)

it('moves a series across a change of the clocks, and keeps the people of each item', async () => {
  const { owner } = server
  const common = { title: 'Plan', duration: 60 }
  const meetings: string[] = []
  const reminders: string[] = []
  const privates: string[] = []
  for (const date of MONDAYS) {
    const of = { ...common, date }
    meetings.push(await owner.call('createCalEventProf', { ...of, repeatEvent: 'm', participants: [DIEGO] }))
    reminders.push(await owner.call('createReminder', { reminder: { ...of, repeatReminder: 'r' } }))
    privates.push(await owner.call('createPrivateEvent', { ...of, repeatPrivateEvent: 'p' }))
  }
  transaction(() => db.CalEventsProf.change(meetings[1]!, meeting => meeting.participants!.push(HANNAH)))

  const [date] = NEXT_DAYS as [Date]
  await owner.call('editRecurrentCalEventProf', {
    calEventProfId: meetings[0]!,
    calEventProfRepeat: 'm',
    calEventProfUpdated: { date, participants: [] },
    timezone,
  })
  await owner.call('editRecurrentReminder', {
    reminderId: reminders[0]!,
    reminderRepeat: 'r',
    reminderUpdated: { date, duration: 30 },
    timezone,
  })
  await owner.call('editRecurrentPrivateEvent', {
    privateEventId: privates[0]!,
    privateEventRepeat: 'p',
    privateEventUpdated: { date },
    timezone,
  })
  expect(datesOf(meetings, 'CalEventsProf')).toEqual(NEXT_DAYS)
  expect(datesOf(reminders, 'Reminders')).toEqual(NEXT_DAYS)
  expect(datesOf(privates, 'PrivateEvents')).toEqual(NEXT_DAYS)
  expect(meetings.map(id => db.CalEventsProf.findOne(id)!.participants)).toEqual([[], [HANNAH]])
  expect(db.Reminders.findOne(reminders[1])).toMatchObject({ duration: 30, professionals: [PROFESSIONAL] })

  // If the second item and the following ones are moved, the first one stays.
  await owner.call('editRecurrentPrivateEvent', {
    privateEventId: privates[1]!,
    privateEventRepeat: 'p',
    privateEventUpdated: { date: MONDAYS[1] },
    timezone,
  })
  expect(datesOf(privates, 'PrivateEvents')).toEqual([NEXT_DAYS[0], MONDAYS[1]])

  // In a series on Mondays and Thursdays, moving the Thursdays to Tuesdays leaves the Mondays where they are. Moving the
  // series by a week moves both.
  const [THURSDAY, TUESDAY, MONDAY, NEXT_TUESDAY, NEXT_MONDAY] = ['08', '06', '12', '13', '19'].map(
    day => new Date(`2100-04-${day}T08:00Z`),
  ) as [Date, Date, Date, Date, Date]
  const both: string[] = []
  for (const date of [THURSDAY, MONDAY])
    both.push(await owner.call('createPrivateEvent', { ...common, date, repeatPrivateEvent: 'w' }))
  const moveTo = (date: Date) =>
    owner.call('editRecurrentPrivateEvent', {
      privateEventId: both[0]!,
      privateEventRepeat: 'w',
      privateEventUpdated: { date },
      timezone,
    })
  await moveTo(TUESDAY)
  expect(datesOf(both, 'PrivateEvents')).toEqual([TUESDAY, MONDAY])
  await moveTo(NEXT_TUESDAY)
  expect(datesOf(both, 'PrivateEvents')).toEqual([NEXT_TUESDAY, NEXT_MONDAY])

  await owner.call('deletePrivateEvent', privates[0]!)
  await owner.call('deleteReminders', reminders[0]!, 'r')
  expect(db.PrivateEvents.count({ repeatPrivateEvent: 'p', removed: false })).toBe(1)
  expect(db.Reminders.count({ repeatReminder: 'r', removed: false })).toBe(0)
})

/** Returns a function that does the `work`, and returns the mails that were sent since its last call. */
const newMailsAfter = (work: () => void) => {
  let seen = db.Outbox.count()
  return () => {
    work()
    const letters = db.Outbox.find().slice(seen)
    seen += letters.length
    return letters
  }
}

it('mails participants once about a new time, and not at all if the change was undone', async () => {
  const { owner } = server
  const [ANNA, BEN] = [clientId(5), clientId(6)]
  const [date, later] = [MONDAYS[0], NEXT_DAYS[0]!]
  const id = await owner.call('createMeeting', {
    _tagsSelected: 'public',
    _dateForCalEvent: date,
    _dateTime: date,
    _liveSessionPayload: {
      title: 'Yoga',
      duration: 60,
      sessionType: 'online',
      participants: [ANNA],
      categorySession: { _id: 'sampleSessionType1' },
    },
  })
  const letters = newMailsAfter(() => inAMinute(runDueWork))
  letters()
  const move = (_dateTime: Date, more = {}) =>
    owner.call('editMeeting', { _liveSessionId: id, _dateForCalEvent: _dateTime, _dateTime, ...more })

  await owner.call('editMeetingDate', { _liveSessionId: id, _dateTime: later })
  await move(date)
  expect(letters()).toEqual([])
  await move(later)
  await move(later, { _participants: [ANNA, BEN], _title: 'Yoga suave' })
  const emailOf = (client: string) => db.Clients.findOne(client)!.personalData.email
  expect(letters()).toMatchObject([
    { to: emailOf(ANNA), subject: 'Tu sesión se ha movido' },
    { to: emailOf(BEN), subject: 'Tienes una sesión nueva' },
  ])

  await owner.call('editMeetingDate', { _liveSessionId: id, _dateTime: new Date(Date.now() - 600_000) })
  const canceled = { subject: 'Tu sesión se ha cancelado', text: expect.stringContaining('23 mar 2100') }
  expect(letters()).toMatchObject([canceled, canceled])
  await move(new Date('2020-01-02'))
  expect(letters()).toEqual([])
})

it('does not call a date canceled if the next date of the series moves there', async () => {
  const { owner } = server
  const begun = Date.now()
  const inDays = (days: number) => new Date(begun + days * 24 * 3_600_000)
  const [date, ...others] = [3, 10, 17].map(inDays) as [Date, ...Date[]]
  const _repeatSession = 'earlier'
  const id = await owner.call(
    'createMeeting',
    {
      _tagsSelected: 'public',
      _dateForCalEvent: date,
      _dateTime: date,
      _liveSessionPayload: {
        title: 'Boxeo',
        duration: 60,
        sessionType: 'online',
        participants: [CLIENT],
        repeatSession: _repeatSession,
        categorySession: { _id: 'sampleSessionType1' },
      },
    },
    others.map(date => ({ date })),
  )
  const letters = newMailsAfter(() => inAMinute(runDueWork))
  letters()
  const _dateTime = new Date(+date - 7 * 24 * 3_600_000)
  await owner.call('editRecurrentMeeting', { _liveSessionId: id, _repeatSession, _dateTime, timezone: 'UTC' })
  expect(letters()).toMatchObject([{ subject: 'Tu sesión se ha movido' }])
})

it('names the time zone in the mail if the client is in another one', async () => {
  const { owner } = server
  const { userId } = db.Clients.findOne(CLIENT)!
  const letters = newMailsAfter(() => inAMinute(runDueWork))
  const whenOf = async (sessionType: 'online' | 'face2face') => {
    await owner.call('createMeeting', {
      _tagsSelected: 'public',
      _dateForCalEvent: MONDAYS[0],
      _dateTime: MONDAYS[0],
      _liveSessionPayload: {
        title: 'Pilates',
        duration: 60,
        sessionType,
        participants: [CLIENT],
        categorySession: { _id: 'sampleSessionType1' },
      },
    })
    return /\d\d:\d\d–\d\d:\d\d[^.<]*/.exec(letters()[0]!.html)![0]
  }
  expect(await whenOf('online')).toBe('10:00–11:00')
  moveTrainerTo('Atlantic/Canary')
  expect(await whenOf('online'), 'to a new client').toBe('09:00–10:00 (hora de Canary)')
  moveTrainerTo('Europe/Madrid')
  transaction(() =>
    db.Activity.insert({ userId: userId!, date: new Date(), timeZone: 'America/New_York' } as never),
  )
  expect(await whenOf('online')).toBe('05:00–06:00 (hora de New York)')
  expect(await whenOf('face2face')).toBe('10:00–11:00 (hora de Madrid)')
})

it('mails the new leader once about all sessions that were handed over, but not about undone changes', async () => {
  const { owner, collaborator } = server
  const make = (title: string, date: Date, _profId?: string) =>
    owner.call('createMeeting', {
      _tagsSelected: 'public',
      _dateForCalEvent: date,
      _dateTime: date,
      _profId,
      _liveSessionPayload: {
        title,
        duration: 60,
        sessionType: 'face2face',
        categorySession: { _id: 'sampleSessionType1' },
      },
    })
  const changeLeader = (profId: string, _liveSessionId: string) =>
    owner.call('editMeeting', { _liveSessionId, profId })
  const letters = newMailsAfter(() => inAMinute(runDueWork))
  const [first, second] = [await make('Pilates', MONDAYS[1]), await make('Yoga', MONDAYS[0])]
  letters()

  await changeLeader(DIEGO, first)
  await changeLeader(DIEGO, second)
  await changeLeader(HANNAH, first)
  await changeLeader(DIEGO, first)
  expect(letters()).toMatchObject([
    {
      subject: 'Te han asignado 2 sesiones',
      text: expect.stringMatching(/«Yoga»: lunes, 22 mar 2100, 10:00–11:00\.\s+«Pilates»/),
    },
  ])
  await changeLeader(PROFESSIONAL, first)
  await changeLeader(DIEGO, first)
  await make('Fuerza', MONDAYS[0], HANNAH)
  await collaborator.call('editMeeting', { _liveSessionId: second, _title: 'Yoga suave' })
  expect(letters()).toMatchObject([{ subject: 'Te han asignado una sesión' }])
})

it('creates a whole series with one call, or none of its sessions', async () => {
  const { owner } = server
  const dates = Array.from({ length: 20 }, (_, week) => new Date(Date.UTC(2030, 0, 1 + 7 * week, 10)))
  const others = dates.slice(1).map(date => ({ date }))
  const series = (type: string, repeatSession: string) =>
    owner.call(
      'createMeeting',
      {
        _tagsSelected: 'public',
        _dateForCalEvent: dates[0]!,
        _dateTime: dates[0]!,
        _liveSessionPayload: {
          title: 'Yoga',
          duration: 60,
          sessionType: 'online',
          participants: [clientId(0)],
          repeatSession,
          categorySession: { _id: type },
        },
      },
      others,
    )
  await series('sampleSessionType1', 'whole')
  const made = db.LiveSessions.find({ repeatSession: 'whole' }).map(({ date }) => date)
  expect(made).toEqual(dates)
  expect(db.CalEvents.count({ clientId: clientId(0), 'payload.repeatSession': 'whole' })).toBe(20)
  await expect(series('nobodys', 'none')).rejects.toThrow()
  expect(db.LiveSessions.count({ repeatSession: 'none' })).toBe(0)

  const meeting = { title: 'Equipo', date: dates[0]!, duration: 30, repeatEvent: 'team' }
  await owner.call('createCalEventProf', meeting, undefined, others)
  expect(db.CalEventsProf.find({ repeatEvent: 'team' }).map(({ date }) => date)).toEqual(dates)
})

it('updates the calendars of the participants when sessions are moved, extended, copied or deleted', async () => {
  const { owner } = server
  const session = { title: 'HIIT', duration: 60, sessionType: 'online', repeatSession: 's' } as const
  const categorySession = { _id: 'sampleSessionType1' }
  const ids: string[] = []
  for (const date of MONDAYS) {
    const id = await owner.call('createMeeting', {
      _tagsSelected: 'public',
      _dateForCalEvent: date,
      _dateTime: date,
      _inverseSearch: true,
      _liveSessionPayload: { ...session, categorySession, participants: [clientId(0)] },
    })
    ids.push(id)
  }
  const everybodyElse = db.LiveSessions.findOne(ids[0])!.participants!
  expect(everybodyElse.length).toBeGreaterThan(20)
  expect(everybodyElse).not.toContain(clientId(0))
  const onCalendar = (id: string) =>
    db.CalEvents.findOne({ 'payload._id': id, clientId: clientId(4), removed: { $ne: true } })

  const [first, second] = ids as [string, string]
  const letters = newMailsAfter(() => inAMinute(runDueWork))
  const ofSeries = letters().filter(({ html }) => html.includes('«HIIT»'))
  expect(new Set(ofSeries.map(({ subject }) => subject))).toEqual(new Set(['Tienes sesiones nuevas']))
  expect(new Set(ofSeries.map(({ to }) => to)).size).toBe(ofSeries.length)
  expect(ofSeries).toHaveLength(everybodyElse.length)
  const change = {
    _liveSessionId: first,
    _repeatSession: 's',
    _dateTime: NEXT_DAYS[0],
    _duration: 90,
    timezone,
  }
  await owner.call('editRecurrentMeeting', change)
  expect(onCalendar(second)).toMatchObject({ date: NEXT_DAYS[1], payload: { duration: 90 } })

  const copy = await owner.call('editMeetingDate', {
    _liveSessionId: first,
    _dateTime: MONDAYS[0],
    duplicate: true,
  })
  expect(db.LiveSessions.findOne(copy._id)).not.toHaveProperty('repeatSession')
  expect([onCalendar(first)!.date, onCalendar(copy._id)!.date]).toEqual([NEXT_DAYS[0], MONDAYS[0]])

  const mails = letters()
  const about = (subject: string) => mails.filter(letter => letter.subject === subject)
  expect(about('Tienes una sesión nueva')).toHaveLength(everybodyElse.length)
  const moved = about('Tu sesión se ha movido')
  expect(moved).toHaveLength(everybodyElse.length)
  expect(moved[0]!.html).toContain('También cambia otra fecha')
  expect(moved[0]!.html).toContain('Estaba prevista para el')

  await owner.call('deleteMeeting', first, 's')
  expect([onCalendar(first), onCalendar(second)]).toEqual([undefined, undefined])
  expect(onCalendar(copy._id)).toBeDefined()
})

it('keeps past sessions when a series is edited or deleted, and sends one mail about all deleted ones', async () => {
  const { owner } = server
  const [ANNA, BEN] = [clientId(5), clientId(6)]
  transaction(() =>
    db.Clients.change(ANNA, ({ subscriptionData }) => {
      subscriptionData.sessionVouchers = [{ id: 'ten', sessions: '10' }]
    }),
  )
  const used = () => db.Clients.findOne(ANNA)!.subscriptionData.sessionVouchers![0]!.consumedSessions
  const dates = [-7, 0, 7, 14].map(days => new Date(Date.now() - 3_600_000 + days * 24 * 3_600_000))
  const ids: string[] = []
  for (const date of dates) {
    const content = { title: 'Remo', duration: 30, sessionType: 'face2face', repeatSession: 'held' } as const
    const categorySession = { _id: 'sampleSessionType1' }
    const id = await owner.call('createMeeting', {
      _tagsSelected: 'public',
      _dateForCalEvent: date,
      _dateTime: date,
      _liveSessionPayload: {
        ...content,
        categorySession,
        public: true,
        useVoucher: true,
        participants: [ANNA, BEN],
      },
    })
    ids.push(id)
  }
  const [lastWeek, today, next, last] = ids as [string, string, string, string]
  expect(used()).toBe(4)
  const stored = (id: string) => db.LiveSessions.findOne(id)!
  const before = stored(lastWeek)

  await owner.call('editRecurrentMeeting', { _liveSessionId: next, _repeatSession: 'held', _duration: 45 })
  await owner.call('updateRepeatSessions', {
    _liveSessionId: next,
    _repeatSession: 'held',
    _participants: [ANNA],
    oldParticipants: [ANNA, BEN],
  })
  expect(ids.map(id => [stored(id).duration, stored(id).participants?.length])).toEqual([
    [30, 2],
    [30, 2],
    [45, 1],
    [45, 1],
  ])

  const letters = newMailsAfter(() => inAMinute(runDueWork))
  letters()
  await owner.call('deleteMeeting', today, 'held')
  expect(stored(lastWeek)).toEqual(before)
  expect([today, next, last].map(id => stored(id).removed)).toEqual([true, true, true])
  expect(used()).toBe(2)
  const mails = letters()
  expect(mails.map(({ to }) => to)).toEqual([db.Clients.findOne(ANNA)!.personalData.email])
  expect(mails[0]!.html).toContain('tampoco otra fecha')
  expect(mails[0]!.html).toContain(`«Remo»: ${timeText(stored(last), timezone).es}`)
})

it('puts all-day items on the same day in the time zones of all team members', async () => {
  const { userId } = db.Professionals.findOne(HANNAH)!
  const timeZone = 'Pacific/Auckland'
  transaction(() => db.Activity.insert({ userId: userId!, timeZone, date: new Date() } as never))
  const noon = new Date('2100-01-05T11:00Z')
  const item = { title: 'Inventario', duration: -1, date: noon }
  const meeting = await server.owner.call('createCalEventProf', item)
  const reminder = await server.owner.call('createReminder', {
    reminder: { ...item, duration: 0, allDay: true },
  })
  const days = () =>
    [...datesOf([meeting], 'CalEventsProf'), ...datesOf([reminder], 'Reminders')].flatMap(date => [
      dayIn('Europe/Madrid', date),
      dayIn(timeZone, date),
    ])
  expect(new Set(days())).toEqual(new Set(['2100-01-05']))
  const date = new Date('2100-01-06T11:00Z')
  // Pages that run an older version of the application only change `date`, and send the stored `day` unchanged.
  const day = '2100-01-05'
  await server.owner.call('editCalEventProf', { calEventProfId: meeting, calEventProf: { date, day } })
  await server.owner.call('editReminder', { reminder: { _id: reminder, date, day } })
  expect(new Set(days())).toEqual(new Set(['2100-01-06']))
})

const inWeek = async (who: TestClient, calendars: string[]) => {
  const monday = new Date('2100-05-03T00:00Z')
  const sunday = new Date('2100-05-10T00:00Z')
  await who.subscribe('allPrivateEventsProfByMonth', monday, sunday, calendars)
  await who.subscribe('allCalEventsProfByMonth', monday, sunday, calendars)
  return [...who.documents('PrivateEvents'), ...who.documents('CalEventsProf')]
}

it('hides the details of private events from colleagues, and lets collaborators change only their own items', async () => {
  const { owner, collaborator } = server
  const item = { title: 'Dentista', details: 'Muela', duration: 30, date: new Date('2100-05-04T09:00Z') }
  const busy = await collaborator.call('createPrivateEvent', { ...item, publicName: 'bussy' })
  const lunch = await owner.call('createCalEventProf', { ...item, title: 'Comida', participants: [DIEGO] })

  const seen = await inWeek(owner, [DIEGO])
  expect(seen).toMatchObject([{ _id: busy, title: '' }, { _id: lunch }])
  expect(seen[0]).not.toHaveProperty('details')
  expect(await inWeek(collaborator, [PROFESSIONAL, DIEGO])).toMatchObject([
    { title: 'Dentista' },
    { _id: lunch },
  ])

  expect(await codeOf(owner.call('deletePrivateEvent', busy))).toBe('notAllowed')
  expect(await codeOf(collaborator.call('deleteCalEventProf', lunch))).toBe('notAllowed')
  await collaborator.call('deletePrivateEvent', busy)
  expect(await codeOf(collaborator.call('deletePrivateEvent', busy))).toBe('notFound')
})

it('lets a trainer delete a private event made for a colleague, until the colleague has changed it', async () => {
  const { owner, collaborator } = server
  const item = { title: 'Fisio', duration: 30, date: new Date('2100-06-01T09:00Z'), owner: DIEGO }
  const [wrong, taken] = [
    await owner.call('createPrivateEvent', item),
    await owner.call('createPrivateEvent', item),
  ]
  await owner.call('deletePrivateEvent', wrong)
  expect(db.PrivateEvents.findOne(wrong)!.removed).toBe(true)

  await collaborator.call('editPrivateEvent', { privateEvent: { _id: taken, title: 'Revisión' } })
  expect(await codeOf(owner.call('deletePrivateEvent', taken))).toBe('notAllowed')
})

it.each([
  [{}, ['online', 'full', 'tagged']],
  [{ online: true, live: true }, ['online']],
  [{ online: true, presential: true, session: true }, ['full', 'tagged']],
  [{ reservable: true, 'no-reservable': true, usevoucher: true, hasSpace: true }, ['online', 'tagged']],
  [{ presential: true }, ['full', 'tagged']],
  [{ reservable: true, hasSpace: true }, ['tagged']],
  [{ hasSpace: false }, ['full']],
  [{ 'no-reservable': true, tags: ['sampleTag1'] }, ['online', 'tagged']],
  [{ usevoucher: true }, ['tagged']],
  [{ categorySession: ['sampleSessionType2'] }, ['full']],
] as const)('lists the sessions that match the filter %j', async (options, titles) => {
  const { owner } = server
  const sessions: Omit<LiveSession, '_id' | 'owner' | 'duration' | 'date'>[] = [
    { title: 'online', sessionType: 'online', source: 'live' },
    {
      title: 'full',
      sessionType: 'face2face',
      public: true,
      limit: '1',
      participants: [clientId(0)],
      categorySession: { _id: 'sampleSessionType2', name: 'Yoga' },
    },
    { title: 'tagged', sessionType: 'face2face', public: true, tags: ['sampleTag1'], useVoucher: true },
  ]
  transaction(() => {
    sessions.forEach((session, hour) => {
      const _id = `listed${hour}`
      db.LiveSessions.remove(_id)
      const date = new Date(Date.UTC(2101, 0, 5, hour))
      db.LiveSessions.insert({ _id, owner: PROFESSIONAL, duration: 60, date, ...session })
    })
  })
  const days = { startDate: new Date('2101-01-05T00:00Z'), endDate: new Date('2101-01-06T00:00Z') }
  const end = await owner.subscribe('sessionsInRange', {
    ...days,
    options: { colabs: [PROFESSIONAL], ...options } as SessionFilter,
    limit: 1,
  })
  expect(owner.documents('LiveSessions').map(({ title }) => title)).toEqual(titles.slice(0, 1))
  expect(owner.counts.sessionsAllCount).toBe(titles.length)
  end()
})

it('keeps what others have changed in a series since an edit began', async () => {
  const { owner, collaborator } = server
  const item = { title: 'Yoga', duration: 60, location: 'Sala 1', owner: DIEGO }
  const ids: string[] = []
  for (const date of MONDAYS)
    ids.push(await owner.call('createPrivateEvent', { ...item, date, repeatPrivateEvent: 'begun' }))
  const [first, second] = ids as [string, string]
  await owner.subscribe('agendaItemById', { privateEvent: first })
  const start = owner.documents('PrivateEvents')[0] as PrivateEvent

  const evening = new Date('2100-03-29T17:00Z')
  await collaborator.call('editPrivateEvent', {
    privateEvent: { _id: second, location: 'Sala 5', date: evening },
  })
  transaction(() => db.PrivateEvents.change(second, event => void (event.madeBy = PROFESSIONAL)))
  const editSeries = (privateEventUpdated: object) =>
    owner.call('editRecurrentPrivateEvent', {
      privateEventId: first,
      privateEventRepeat: 'begun',
      privateEventUpdated,
      timezone,
      start,
    })
  const [date] = NEXT_DAYS
  await editSeries({ title: 'Pilates', location: 'Sala 2', date })
  expect(ids.map(id => db.PrivateEvents.findOne(id))).toMatchObject([
    { title: 'Pilates', location: 'Sala 2', date },
    { title: 'Pilates', location: 'Sala 5', date: evening },
  ])

  expect(await codeOf(editSeries({ title: 'Zumba' }))).toBe('changedMeanwhile')
  expect(await codeOf(editSeries({ duration: 30 }))).toBe('done')
})

const WEEK = 7 * 24 * 3_600_000
it.each([
  ['to the same new hour', 3_600_000],
  // The clocks change in between, so this is the same time of day.
  ['behind the second date', 2 * WEEK - 3_600_000],
])(
  'moves a series by as much as the user intended, if a colleague has moved its first date %s',
  async (what, by) => {
    const { owner, collaborator } = server
    const ids: string[] = []
    for (const date of MONDAYS) {
      const item = { title: 'Yoga', duration: 60, owner: DIEGO, date }
      ids.push(await owner.call('createPrivateEvent', { ...item, repeatPrivateEvent: what }))
    }
    const [first, second] = ids as [string, string]
    await owner.subscribe('agendaItemById', { privateEvent: first })
    const start = owner.documents('PrivateEvents').find(({ _id }) => _id === first) as PrivateEvent
    const [moved, eleven] = [by, 3_600_000].map(time => new Date(MONDAYS[0].getTime() + time)) as [Date, Date]
    await collaborator.call('editPrivateEvent', { privateEvent: { _id: first, date: moved } })
    transaction(() => db.PrivateEvents.change(first, event => void (event.madeBy = PROFESSIONAL)))

    const edit = (changes: object) =>
      owner.call('editRecurrentPrivateEvent', {
        privateEventId: first,
        privateEventRepeat: what,
        timezone,
        privateEventUpdated: { title: 'Pilates', date: eleven },
        start: { ...start, ...changes },
      })
    const isOther = moved.getTime() !== eleven.getTime()
    expect(await codeOf(edit({}))).toBe(isOther ? 'changedMeanwhile' : 'done')
    // The user has seen the colleague's change, and saves another date anyway.
    if (isOther) await edit({ date: moved, opened: { date: start.date } })
    expect(datesOf(ids, 'PrivateEvents')).toEqual([eleven, new Date(MONDAYS[1].getTime() + 3_600_000)])
    expect(db.PrivateEvents.findOne(second)!.title).toBe('Pilates')
  },
)

it.each([
  ['its first date to Tuesday', false, '23T09:00', '23T10:00', ['29T09:00', '31T09:00']],
  ['its first date to Wednesday', false, '24T11:00', '23T09:00', ['30T08:00', '31T08:00']],
  ['all its dates to eleven', true, '22T10:00', '22T11:00', ['29T10:00', '31T10:00']],
  ['its last Monday to twelve', false, '29T10:00', '29T09:00', ['31T09:00']],
  ['its last Monday to Tuesday at twelve', false, '30T10:00', '30T09:00', ['31T09:00']],
])(
  'moves a series by what the user has changed, if a colleague has moved %s',
  async (what, ofSeries, moved, saved, following) => {
    const { owner } = server
    const dateOf = (time: string) => new Date(`2100-03-${time}Z`)
    const ids: string[] = []
    for (const date of [...MONDAYS, dateOf('31T08:00')]) {
      const item = { title: 'Yoga', duration: 60, date, repeatPrivateEvent: what }
      ids.push(await owner.call('createPrivateEvent', item))
    }
    const changed = ids.slice(-1 - following.length)
    const [opened] = datesOf(changed, 'PrivateEvents')
    const move = (time: string, start?: object) =>
      owner.call('editRecurrentPrivateEvent', {
        privateEventId: changed[0]!,
        privateEventRepeat: start || ofSeries ? what : 'none',
        privateEventUpdated: { date: dateOf(time) },
        timezone,
        start,
      })
    await move(moved)
    await move(saved, { date: dateOf(moved), opened: { date: opened } })
    expect(datesOf(changed, 'PrivateEvents')).toEqual([saved, ...following].map(dateOf))
  },
)
