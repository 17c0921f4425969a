import { afterAll, beforeAll, expect, it } from 'vitest'
import { clientId } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { addGuest, addPlan, buy } from '../../testingPlans'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const typeNamed = (name: string) => ({ name: { es: name, default: name }, color: 'type-custom_5' as const })
const PAGE = { _toSkip: 0, _limit: 5 }

it('replaces a type in future sessions, offers and vouchers', async () => {
  const { owner } = server
  const [old, next] = [{ _id: sessionTypeId(0) }, { _id: sessionTypeId(6) }]
  const typeOf = (id: string) => db.LiveSessions.findOne(id)?.categorySession?._id
  transaction(() =>
    db.Clients.change(clientId(1), ({ subscriptionData }) => {
      subscriptionData.sessionVouchers = [{ id: 'paid', sessions: '5', categorySession: [old] }]
    }),
  )
  expect(typeOf('sampleLiveSession1')).toBe(old._id)
  expect(await codeOf(owner.call('deleteSessionType', old._id))).toBe('typeInUse')
  expect(db.Appointments.count({ 'categorySession._id': old._id })).toBeGreaterThan(0)

  await owner.call('updateFutureSessionTypes', { _oldSessionType: old, _newSessionType: next })
  expect([typeOf('sampleLiveSession1'), typeOf('sampleLiveSession2')]).toEqual([next._id, sessionTypeId(1)])
  expect(db.Clients.findOne(clientId(1))!.subscriptionData.sessionVouchers).toMatchObject([
    { id: 'paid', categorySession: [next] },
  ])
  expect(db.Appointments.count({ 'categorySession._id': old._id })).toBe(0)
  expect(await codeOf(owner.call('deleteSessionType', old._id))).toBe('done')
})

it('refuses to delete a type that a voucher needs, and creates copies of sessions with a deleted type', async () => {
  const { owner } = server
  const { _id } = await owner.call('addSessionType', typeNamed('Remo'))
  const isKept = async () => (await codeOf(owner.call('deleteSessionType', _id))) === 'typeInUse'
  const giveVoucher = (consumedSessions: number) =>
    transaction(() =>
      db.Clients.change(clientId(2), ({ subscriptionData }) => {
        const categorySession = [{ _id }]
        subscriptionData.sessionVouchers = [{ id: 'row', sessions: 1, consumedSessions, categorySession }]
      }),
    )
  giveVoucher(0)
  expect(await isKept()).toBe(true)
  giveVoucher(1)
  expect(await isKept()).toBe(false)

  const date = new Date('2100-01-05T10:00Z')
  const content = { title: 'Remo', duration: 60, sessionType: 'face2face', categorySession: { _id } } as const
  const copy = await owner.call('createMeeting', {
    _tagsSelected: 'public',
    _liveSessionPayload: content,
    _dateForCalEvent: date,
    _dateTime: date,
  })
  expect(db.LiveSessions.findOne(copy)).toMatchObject({ categorySession: { _id, name: { default: 'Remo' } } })
})

it('finds types by name, and counts all types', async () => {
  const { owner, collaborator } = server
  const end = await owner.subscribe('getAllSessionTypesProfessional', { ...PAGE, _str: 'NUTRICION' })
  expect(owner.documents('SessionTypes').map(({ _id }) => _id)).toEqual([sessionTypeId(2)])
  expect(owner.counts).toMatchObject({ sessionTypesAllCount: 1, sessionTypesTotal: 6 })
  end()
  await collaborator.subscribe('getAllSessionTypes')
  expect(collaborator.documents('SessionTypes')).toHaveLength(6)
})

it('refuses empty and duplicate names, and the deletion of the last type', async () => {
  const { owner, stranger } = server
  expect(await codeOf(owner.call('addSessionType', typeNamed('  ')))).toBe('noTypeName')
  expect(await codeOf(owner.call('addSessionType', typeNamed('Yoga')))).toBe('typeExists')
  const own = await stranger.call('addSessionType', typeNamed('Barra'))
  expect(own).toMatchObject({ owner: 'strangerProfessional', color: 'type-custom_5', removed: false })
  expect(await codeOf(stranger.call('deleteSessionType', own._id))).toBe('lastType')
})

it('refuses to delete a type of a plan that is not sold any more while a client has the plan', async () => {
  const { owner } = server
  const old = await owner.call('addSessionType', typeNamed('Boxeo'))
  const next = await owner.call('addSessionType', typeNamed('Lucha'))
  const plan = addPlan({
    removed: true,
    automations: [{ type: 'sessionsBonus', name: 'Mes', sessions: '4', categorySession: [old] }],
  })
  expect(await codeOf(owner.call('deleteSessionType', old._id))).toBe('done')
  transaction(() => {
    db.SessionTypes.change(old._id, type => (type.removed = false))
    db.SubscriptionPlans.change(plan, draft => (draft.removed = false))
  })
  buy(addGuest(), plan)
  await owner.call('updateRemovedPlanField', plan)
  expect(await codeOf(owner.call('deleteSessionType', old._id))).toBe('typeInUse')
  await owner.call('updateFutureSessionTypes', { _oldSessionType: old, _newSessionType: next })
  expect(db.SubscriptionPlans.findOne(plan)!.automations).toMatchObject([
    { categorySession: [{ _id: next._id }] },
  ])
})

it('refuses a new color if another user has changed it in the meantime', async () => {
  const { _id, color } = await server.owner.call('addSessionType', typeNamed('Barra'))
  const choose = (_colorId: number, start: string) =>
    codeOf(server.owner.call('updateSessionTypeColor', { _sessionTypeId: _id, _colorId }, start))
  expect([await choose(2, color), await choose(3, color)]).toEqual(['done', 'changedMeanwhile'])
  expect(db.SessionTypes.findOne(_id)!.color).toBe('type-custom_2')
})

it('refuses to delete a type that programs use, including programs that wait for approval', async () => {
  const { owner, collaborator } = server
  const old = await owner.call('addSessionType', typeNamed('Natación'))
  const next = await owner.call('addSessionType', typeNamed('Buceo'))
  const session = { title: 'Piscina', date: '10:00', duration: 60, sessionType: 'face2face' } as const
  const task = {
    type: 'liveSession',
    title: 'Piscina',
    session: { ...session, categorySession: old },
  } as const
  const weeks = [{ weekNumber: 1, weekDays: [{ dayNumber: 1, dayTasks: [task] }] }]
  const program = (name: string) => ({ name, description: '', weeksCounter: 1, program: { weeks } })
  const isKept = async () => (await codeOf(owner.call('deleteSessionType', old._id))) === 'typeInUse'

  await collaborator.call('addProgramToValidate', program('Piscina en grupo'))
  const waiting = db.ItemsToValidate.findOne({ name: 'Piscina en grupo' })!._id
  expect(await isKept()).toBe(true)
  await owner.call('addProgramPrivate', program('Piscina'))
  const inLibrary = db.Programs.findOne({ name: 'Piscina' })!._id
  await owner.call('updateFutureSessionTypes', { _oldSessionType: old, _newSessionType: next })
  for (const stored of [db.ItemsToValidate.findOne(waiting), db.Programs.findOne(inLibrary)]) {
    expect(JSON.stringify(stored)).toContain(next._id)
    expect(JSON.stringify(stored)).not.toContain(old._id)
  }
  expect(await isKept()).toBe(false)
})
