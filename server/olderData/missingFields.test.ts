import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Client } from '@/both/contract/clients'
import type { GroupProgram } from '@/both/contract/community'
import { programsOf } from '@/both/groupRules'
import { versionOf } from '@/both/plannedPlans'
import { CLIENT, PROFESSIONAL } from '../demo/core'
import type { TableName } from '../store/serverTables'
import { db, transaction } from '../store/store'
import { startTestServer } from '../testing'
import { addPlan, at, dataOf, invoicesOf } from '../testingPlans'
import { setNow } from '../time/clock'
import { runDueWork } from '../work/dueWork'
import { completeOlderData } from './olderData'

let server: Awaited<ReturnType<typeof startTestServer>>
beforeAll(async () => void (server = await startTestServer()))
afterAll(async () => {
  setNow(null)
  await server.stop()
})

/** Writes documents in the format of an earlier version of the application, and then completes them. */
function complete(write: () => void, ...names: string[]) {
  transaction(() => {
    write()
    for (const name of names) db.Secrets.remove(`complete ${name}`)
  })
  completeOlderData()
}
type Subscription = Client['subscriptionData']
const addClient = (_id: string, subscriptionData: Partial<Subscription>) =>
  db.Clients.insert({
    _id,
    personalData: { name: 'Nora' },
    subscriptionData: { professionalId: PROFESSIONAL, ...subscriptionData },
  })

test('adds missing owners, types and other fields', () => {
  const { userId } = db.Professionals.findOne({ 'subscriptionData.teamProfessional': PROFESSIONAL })!
  const member = db.Professionals.findOne({ userId })!._id
  const note = db.VoiceNotes.findOne()!._id
  transaction(() => db.VoiceNotes.change(note, ({ meta }) => void Object.assign(meta, { duration: '01:15' })))
  const post = { groupId: 'sampleGroupAll', type: 'audio', owner: PROFESSIONAL, createdAt: new Date() }
  const cases: [name: TableName, stored: object, completed: object][] = [
    ['Receipts', { clientId: CLIENT, date: new Date() }, { professionalId: PROFESSIONAL }],
    ['Leads', { name: 'Eva', product: { _id: 'samplePlan1' } }, { professionalId: PROFESSIONAL }],
    ['Leads', { name: 'Eva', product: { _id: 'gone' } }, {}],
    ['Forms', { owner: member, name: 'Inicio' }, { team: PROFESSIONAL }],
    ['SubscriptionPlans', { owner: PROFESSIONAL, name: 'Plata', price: 9 }, { automations: [] }],
    [
      'Clients',
      { personalData: { name: 'Eva', birthdate: '1990-02-28' }, subscriptionData: { professionalId: 'x' } },
      { personalData: { name: 'Eva', birthdate: new Date('1990-02-28') } },
    ],
    [
      'LiveSessions',
      { owner: PROFESSIONAL, date: new Date(), participants: [CLIENT], participantsLog: [] },
      { participantsLog: [{ clientId: CLIENT, canceled: false }] },
    ],
    ['ActivityHistory', { professionalId: PROFESSIONAL, type: 'queue_up' }, { doneBy: 'client' }],
    [
      'CalEventsCommunity',
      { ...post, comment: note },
      { comment: undefined, content: note, duration: '01:15' },
    ],
    ['CalEventsCommunity', { ...post, comment: 'gone' }, {}],
    ['Images', { extension: 'svg', meta: {}, versions: {} }, { type: 'image/svg+xml' }],
  ]
  const idOf = (index: number) => `lacking ${index}`
  const tableOf = (name: TableName) => db[name] as unknown as typeof db.Receipts
  complete(
    () =>
      cases.forEach(([name, stored], index) =>
        tableOf(name).insert({ _id: idOf(index), ...stored } as never),
      ),
    ...['owners', 'missingFields', 'visitors', 'voiceNotes'],
  )
  for (const [index, [name, stored, completed]] of cases.entries())
    expect(tableOf(name).findOne(idOf(index))).toEqual({ _id: idOf(index), ...stored, ...completed })
})

test('older subscriptions are charged at the agreed price with their coupon, and not for past periods', () => {
  at('2027-03-10T12:00:00Z')
  const coupon = {
    id: 'TRES',
    amount_off: 300,
    duration: 'repeating',
    duration_in_months: 3,
    times_redeemed: 1,
    valid: true,
  } as const
  const sold = {
    status: 'active',
    plan_currency: 'eur',
    plan_frecuency: '1',
    current_period_end: new Date('2027-03-20T12:00:00Z'),
  } as const
  const past = { plan_name: 'Gemelo', plan_price: 40, current_period_end: new Date('2026-12-25T12:00:00Z') }
  const clients: [plan: Partial<Subscription>, paid: string[], owed?: string[]][] = [
    [{ plan_name: 'Gemelo', plan_price: '40' }, ['4000 paid', '4000 paid']],
    [{ plan_name: 'Perdido', plan_price: 35 }, ['3500 paid', '3500 paid']],
    [
      { plan_name: 'Gemelo', plan_price: 25, coupon, start_date: new Date('2027-01-20T12:00:00Z') },
      ['2200 paid', '2500 paid'],
    ],
    [past, ['4000 paid']],
    [{ ...past, status: 'past_due' }, ['4000 open'], ['4000 open']],
  ]
  const idOf = (index: number) => `buyer ${index}`
  complete(() => {
    addPlan({ name: 'Gemelo', price: 25 })
    addPlan({ name: 'Gemelo', price: 40 })
    clients.forEach(([plan], index) =>
      addClient(idOf(index), {
        ...sold,
        stripeCustomer: `cus ${index}`,
        stripeSubscription: `sub ${index}`,
        ...plan,
      }),
    )
  }, 'chargedSubscriptions')
  runDueWork()
  expect(clients.map((_, index) => invoicesOf(idOf(index)))).toEqual(clients.map(([, , owed = []]) => owed))
  expect(dataOf(idOf(4)).status).toBe('past_due')
  at('2027-04-21T12:00:00Z')
  expect(clients.map((_, index) => invoicesOf(idOf(index)))).toEqual(clients.map(([, paid]) => paid))
})

test('adds renewals, ends in the client’s time zone, and ids of used sessions to older vouchers', () => {
  at('2027-06-10T12:00:00Z')
  const renew = { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '16' } as const
  const voucher = { name: 'Diez', sessions: '10', createdAt: new Date('2027-05-16T08:00:00Z') }
  const used = { sessionDate: new Date('2027-05-20'), professionalId: PROFESSIONAL, profName: 'Eva' }
  const vouchers = [
    { ...voucher, id: 'renews', renew, expirationDate: new Date('2027-06-15T20:00:00Z') },
    { ...voucher, id: 'former', renew, expirationDate: new Date('2027-05-15T20:00:00Z') },
    { ...voucher, id: 'ends', name: 'Cinco', expirationDate: '2027-07-01', redeemDates: [used] },
    { ...voucher, id: 'over', name: 'Ocho', renew, expirationDate: new Date('2027-05-31T20:00:00Z') },
  ]
  complete(() => void addClient('holder', { sessionVouchers: vouchers as never }), 'packs')
  const held = () => dataOf('holder').sessionVouchers!
  expect(held().map(({ endDay }) => endDay)).toEqual(['2027-06-16', '2027-05-16', '2027-07-01', '2027-06-01'])
  expect(held()[2]).toMatchObject({
    endsAt: new Date('2027-06-30T22:00:00Z'),
    redeemDates: [{ id: expect.any(String) }],
  })
  runDueWork()
  expect(held()).toHaveLength(4)
  at('2027-06-16T12:00:00Z')
  expect(held().map(({ name, endDay }) => [name, endDay])[0]).toEqual(['Diez', '2027-07-16'])
  expect(held()).toHaveLength(5)
})

test('plans due work for coming messages and archivings, but not for past ones', () => {
  at('2027-08-01T12:00:00Z')
  const event = { professionalId: PROFESSIONAL, title: 'Hola', text: 'Hola' } as const
  const [client] = db.Clients.find({ 'programs.removed': false })
  const { idProgram, startDate, idClientProgram } = client!.programs!.find(({ removed }) => !removed)!
  const message = { ...event, type: 'programMsg', clientId: CLIENT } as const
  const archivedAt = new Date('2027-08-03T12:00:00Z')
  complete(
    () => {
      db.CalEvents.insert({ ...message, _id: 'ahead', date: new Date('2027-08-02T10:00:00Z') } as never)
      db.CalEvents.insert({ ...message, _id: 'past', date: new Date('2027-07-30T10:00:00Z') } as never)
      const task = { type: 'workout', clientId: client!._id, programOrigin: idProgram, date: startDate }
      db.CalEvents.insert({ ...event, ...task, _id: 'task' } as never)
      addClient('leaving', { status: 'activeGuest', archivedAt })
    },
    ...['assignments', 'plansAhead'],
  )
  expect(db.CalEvents.findOne('task')!.idClientProgram).toBe(idClientProgram)
  runDueWork()
  const happened = () => [
    ...['past', 'ahead'].map(id => !!db.CalEvents.findOne(id)!.completed),
    !!dataOf('leaving').archived,
  ]
  expect(happened()).toEqual([false, false, false])
  at('2027-08-04T12:00:00Z')
  expect(happened()).toEqual([false, true, true])
})

test('keeps every version of the plans in older nutrition programs, and leaves current programs unchanged', () => {
  const own = db.ProgramsNutrition.find()
  const plans = ['Volumen', 'Volumen, cambiado', 'Volumen'].map(name => ({ _id: 'plan', name, meals: [] }))
  const dayTasks = plans.map(nutriPlan => ({ id: 'task', type: 'nutriPlan', title: 'Volumen', nutriPlan }))
  const program = { weeks: [{ weekNumber: 1, weekDays: [{ dayNumber: 1, dayTasks }] }] }
  complete(
    () => void db.ProgramsNutrition.insert({ _id: 'whole', name: 'Verano', program } as never),
    'plansInTasks',
  )
  const { program: laidOut, plans: copies = {} } = db.ProgramsNutrition.findOne('whole')!
  const tasks = laidOut!.weeks[0]!.weekDays[0]!.dayTasks
  expect(tasks.map(({ nutriPlan }) => copies[versionOf(nutriPlan)])).toMatchObject(plans)
  expect(Object.keys(copies)).toHaveLength(2)
  expect(tasks[0]!.nutriPlan).not.toHaveProperty('meals')
  expect(db.ProgramsNutrition.find({ _id: { $ne: 'whole' } })).toEqual(own)
})

test('links a group’s program to the events of its members, unless several programs fit', () => {
  const [startDate, later] = [new Date('2026-01-31T11:00:00Z'), new Date('2026-02-01T11:00:00Z')]
  const given = { idProgram: 'sampleProgramStrength', startDate, removed: false }
  const takenOff = { ...given, removed: true }
  const members: [programs: object[], task: object, isOfGroup: boolean][] = [
    [[given], {}, true],
    [[given], { programTask: { id: 'given here', date: startDate } }, false],
    [[given, given], {}, false],
    [[{ ...given, startDate: later }], {}, false],
    // The program was removed from the calendar of this client. The client must not get the program again, like a new
    // member.
    [[takenOff], { removed: true }, true],
    [[given, takenOff], {}, true],
  ]
  const idOf = (index: number) => `member ${index}`
  const entry = { programId: given.idProgram, startDate: '2026-01-31', addToCalendar: true }
  const group = { name: 'Reto', owner: PROFESSIONAL, tags: 'all' as const, program: [entry] }
  complete(() => {
    for (const _id of ['group', 'its twin']) db.CommunityGroups.insert({ ...group, _id })
    members.forEach(([programs, task], index) => {
      const [_id, idClientProgram] = [idOf(index), `${index} 0`]
      addClient(_id, { status: 'activeGuest' })
      const held = programs.map((each, at) => ({ ...each, idClientProgram: `${index} ${at}` }))
      db.Clients.change(_id, draft => Object.assign(draft, { programs: held }))
      const event = { _id, clientId: _id, type: 'workout', date: startDate, idClientProgram, ...task }
      db.CalEvents.insert(event as never)
    })
  }, 'groupAssignments')
  const [{ assignmentId }] = programsOf(db.CommunityGroups.findOne('group')!) as [GroupProgram]
  expect(assignmentId).toEqual(expect.any(String))
  members.forEach(([, , isOfGroup], index) => {
    const idClientProgram = isOfGroup ? assignmentId : `${index} 0`
    expect(db.CalEvents.findOne(idOf(index))).toMatchObject({ idClientProgram })
    expect(db.Clients.findOne(idOf(index))!.programs![0]).toMatchObject({ idClientProgram })
  })
  // Deletes the clients, because the server would add days to their events at the next start.
  transaction(() => members.forEach((_, index) => db.Clients.remove(idOf(index))))
})
