import { afterAll, beforeEach, expect, test } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import type { DayTask } from '@/both/contract/programs'
import { changeDay } from '@/both/programWeeks'
import type { SignUpAnswers } from '@/both/signUp'
import { now, setNow } from '../../time/clock'
import { ACCOUNTS, CLIENT, PROFESSIONAL } from '../../demo/core'
import { mailsNewestFirst } from '../../mails/outbox'
import { db, transaction } from '../../store/store'
import { answersOf, cardOf, codeOf, startTeamServer, type TestClient } from '../../testing'
import { addGuest, addPlan, at, buy, dataOf, invoicesOf } from '../../testingPlans'
import { endOfNextPeriod } from '../payments'
import { runAutomations } from './automations'

const server = await startTeamServer()
const { owner, client } = server
afterAll(server.stop)
beforeEach(() => setNow(new Date('2027-01-01T10:00:00Z')))
afterAll(() => setNow(null))

const archivingAfter = (days: string): Automation => ({ type: 'archiveClient', days })
const automate = (id: string, ...automations: Automation[]) =>
  transaction(() => runAutomations(id, automations))
const setArchived = (id: string) =>
  transaction(() => db.Clients.change(id, draft => (draft.subscriptionData.archived = true)))
const countReturnMails = () => mailsNewestFirst().filter(({ subject }) => subject === 'Nora ha vuelto').length

test('archives on the later day of two automations, or earlier if the team has planned a day', async () => {
  const [id, sooner] = [addGuest(), addGuest()]
  for (const each of [id, sooner]) automate(each, archivingAfter('365'), archivingAfter('30'))
  expect(dataOf(id).activeUntil!.toISOString()).toContain('2028-01-01T10:00')
  const archivedAt = new Date('2027-03-01T12:00:00Z')
  await owner.call('updateClientAccount', { _id: sooner, archivedAt }, false)
  at('2027-03-02T10:00:00Z')
  expect([id, sooner].map(each => dataOf(each).archived)).toEqual([undefined, true])
  at('2028-01-02T10:00:00Z')
  expect(dataOf(id).archived).toBe(true)
})

/** Makes the add-ons start these programs. The shared program lasts a week, and archives the client three days later. */
const sellPrograms = (programs: Record<string, string>) =>
  transaction(() => {
    const archiving: DayTask = { type: 'archiveClient', title: 'Archivar', days: '3' }
    db.Programs.change('sampleProgramShared', ({ program }) => {
      program!.weeks = changeDay(program!.weeks, 6, () => [archiving])
    })
    for (const [addon, programId] of Object.entries(programs)) {
      const start: Automation = { type: 'workoutProgram', programId, startDate: 'buyDayP' }
      db.Addons.change(addon, draft => (draft.automations = [start]))
    }
  })
const buyAddon = async (buyer: TestClient, _id: string, answers?: SignUpAnswers) =>
  buyer.call('createInvoiceAddonIntent', { _id }, PROFESSIONAL, await cardOf(buyer), null, null, answers)
const clientWith = (email: string) => db.Clients.findOne({ 'personalData.email': email })!._id
const isArchivedAt = (id: string) => (moment: string) => {
  at(moment)
  return !!dataOf(id).archived
}

test.each([
  ['the first run', []],
  ['another product', [archivingAfter('1')]],
])('archives a client who buys a program again after the second run, not after %s', async (_, others) => {
  const email = `buys.again${others.length}@example.com`
  sellPrograms({ sampleAddon1: 'sampleProgramShared' })
  await buyAddon(server.visitor, 'sampleAddon1', answersOf(email))
  at('2027-01-08T10:00:00Z')
  await buyAddon(await server.connectAs(email), 'sampleAddon1')
  const id = clientWith(email)
  automate(id, ...others)
  expect(['2027-01-17T10:00:00Z', '2027-01-18T10:00:00Z'].map(isArchivedAt(id))).toEqual([false, true])
})

test('archives a client by a program only after all programs that the client has bought', async () => {
  const email = 'buys.both@example.com'
  sellPrograms({ sampleAddon1: 'sampleProgramStrength', sampleAddon2: 'sampleProgramShared' })
  const { automations = [] } = db.Addons.findOne('sampleAddon1')!
  const setContent = (...content: Automation[]) =>
    transaction(() => db.Addons.change('sampleAddon1', draft => (draft.automations = content)))
  const tag = { professionalId: PROFESSIONAL, type: 'client', name: 'comprado', createdAt: now() } as const
  transaction(() => db.Tags.insert({ ...tag, automations }))
  setContent({ type: 'clientTags', tags: [tag.name] })
  await buyAddon(server.visitor, 'sampleAddon1', answersOf(email))
  await buyAddon(await server.connectAs(email), 'sampleAddon2')
  // The trainer changes what the next buyers get.
  setContent()
  const isArchived = isArchivedAt(clientWith(email))
  expect(['2027-01-28T10:00:00Z', '2027-01-29T12:00:00Z'].map(isArchived)).toEqual([false, true])
})

test('archives a client during a bought program if the add-on also archives clients, but not before another planned day', async () => {
  const email = 'buys.access@example.com'
  sellPrograms({ sampleAddon1: 'sampleProgramStrength' })
  transaction(() => {
    db.Addons.change('sampleAddon1', ({ automations }) => void automations!.push(archivingAfter('7')))
    db.Addons.change('sampleAddon2', draft => (draft.automations = [archivingAfter('14')]))
  })
  await buyAddon(server.visitor, 'sampleAddon2', answersOf(email))
  await buyAddon(await server.connectAs(email), 'sampleAddon1')
  const days = ['2027-01-14T12:00:00Z', '2027-01-15T12:00:00Z']
  expect(days.map(isArchivedAt(clientWith(email)))).toEqual([false, true])
})

test.each(['sampleProgramRunning', 'sampleProgramShared'])(
  'archives a client by a program on the chosen day, even if the next program has started: %s',
  async nextProgramId => {
    const email = `${nextProgramId.toLowerCase()}@example.com`
    sellPrograms({ sampleAddon1: 'sampleProgramShared' })
    transaction(() =>
      db.Programs.change('sampleProgramShared', draft => {
        draft.nextProgram = { nextProgramId, startDate: 'daysBeforeProg', daysBefore: 1 }
        const next: DayTask = { type: 'nextProgramStart', title: 'Siguiente' }
        draft.program!.weeks = changeDay(draft.program!.weeks, 6, tasks => [...tasks, next])
      }),
    )
    await buyAddon(server.visitor, 'sampleAddon1', answersOf(email))
    const id = clientWith(email)
    expect(['2027-01-10T12:00:00Z', '2027-01-11T12:00:00Z'].map(isArchivedAt(id))).toEqual([false, true])
    expect(db.Clients.findOne(id)!.programs).toHaveLength(2)
  },
)

test('archives by an automation only after the plan has ended, even if it was renewed several times', async () => {
  const id = addGuest()
  automate(id, archivingAfter('30'))
  buy(id, addPlan({ trialPeriod: 60 }))
  for (const day of ['2027-02-02', '2027-03-03', '2027-04-03']) at(`${day}T12:00:00Z`)
  expect(dataOf(id)).toMatchObject({ status: 'active' })
  expect(dataOf(id).archived).toBeUndefined()
  await owner.call('stripeCancelSubscription', dataOf(id).stripeSubscription!, null, 'Cliente')
  at('2027-05-01T12:00:00Z')
  expect(dataOf(id).archived).toBeUndefined()
  for (const day of ['2027-05-03', '2027-05-04', '2027-05-05']) at(`${day}T12:00:00Z`)
  expect(dataOf(id)).toMatchObject({ status: 'canceled', archived: true })
})

test.each(['past_due', 'issue'] as const)(
  'archives a client with the status %s by an automation only when the client can no longer pay',
  status => {
    const id = addGuest()
    buy(id, addPlan({ trialPeriod: 14 }), { card: 'failed' })
    automate(id, archivingAfter('16'))
    at('2027-01-15T12:00:00Z')
    expect(dataOf(id).status).toBe('past_due')
    transaction(() => db.Clients.change(id, draft => (draft.subscriptionData.status = status)))
    at('2027-01-18T10:00:00Z')
    expect(dataOf(id).archived).toBeUndefined()
    for (const day of ['23', '24', '25']) at(`2027-01-${day}T12:00:00Z`)
    expect(dataOf(id)).toMatchObject({ status: 'canceled', archived: true })
  },
)

test('does not archive clients who were made guests if the day of the automation is before the end of their plan', async () => {
  const [late, later] = [addGuest(), addGuest()]
  automate(late, archivingAfter('10'))
  automate(later, archivingAfter('60'))
  for (const id of [late, later]) buy(id, addPlan({ trialPeriod: 30 }))
  at('2027-01-12T10:00:00Z')
  for (const id of [late, later]) await owner.call('stripeChangeToGuest', id, null)
  expect(dataOf(late).activeUntil).toBeUndefined()
  at('2027-03-12T10:00:00Z')
  expect([late, later].map(id => dataOf(id).archived)).toEqual([undefined, true])
})

test('reactivates an archived client only after a successful payment, and tells the owner', () => {
  const id = addGuest()
  setArchived(id)
  const plan = addPlan({ trialPeriod: 14 })
  expect(buy(id, plan, { card: 'failed' })).toBe('incomplete')
  expect([dataOf(id).archived, countReturnMails()]).toEqual([true, 0])
  at('2027-01-03T10:00:00Z')
  expect(buy(id, plan)).toBe('active')
  expect([dataOf(id).archived, countReturnMails()]).toEqual([undefined, 1])
  expect(mailsNewestFirst().find(({ subject }) => subject === 'Nora ha vuelto')!.to).toBe(
    ACCOUNTS.professional,
  )
})

const withSeenClient = (_id: string) => [{ collection: 'Clients', _id, facts: {} }] as const
const cancelPlan = (id: string) =>
  owner.call('stripeCancelSubscription', dataOf(id).stripeSubscription!, null, 'Entrenador')

test.each<[string, (id: string) => Promise<unknown>]>([
  ['archived', id => owner.callSeeing(withSeenClient(id), 'archiveClient', { clientId: id })],
  ['deleted', id => owner.callSeeing(withSeenClient(id), 'deleteClient', id)],
  [
    'archived after cancelling',
    id => cancelPlan(id).then(() => owner.call('archiveClient', { clientId: id })),
  ],
  [
    'archived on a day that the team has planned',
    _id => owner.call('updateClientAccount', { _id, archivedAt: new Date('2027-01-10T12:00Z') }, false),
  ],
])('tells a client who is %s with time left in a plan that the access ends at once', async (_what, end) => {
  const id = addGuest()
  const email = `${id}@example.com`
  transaction(() => db.Clients.change(id, ({ personalData }) => (personalData.email = email)))
  buy(id, addPlan({ automations: [{ type: 'initiatePlan', startDate: 'buyDaySP' }] }))
  at('2027-01-02T10:00:00Z')
  await end(id)
  at('2027-01-11T10:00:00Z')
  const [last] = mailsNewestFirst().filter(({ to }) => to === email)
  expect(last!.subject).toMatch(/ha cerrado tu acceso$/)
  expect(last!.text).toContain('hasta el lunes, 1 feb 2027')
})

test.each([
  ['has started', [{ type: 'initiatePlan', startDate: 'buyDaySP' }]],
  ['has not started', []],
] as const)(
  'does not tell a client who got the money back that the plan is cut short: the service %s',
  async (_when, automations) => {
    const id = addGuest()
    const email = `${id}@example.com`
    transaction(() => db.Clients.change(id, ({ personalData }) => (personalData.email = email)))
    buy(id, addPlan({ automations: [...automations] }))
    at('2027-01-02T10:00:00Z')
    const { _id: invoiceId, total } = db.CardInvoices.findOne({ customer: dataOf(id).stripeCustomer })!
    await owner.call('createCreditNote', { invoiceId, amount: total })
    await owner.callSeeing(withSeenClient(id), 'archiveClient', { clientId: id })
    const [last] = mailsNewestFirst().filter(({ to }) => to === email)
    expect(last!.text).toContain('grupos ni reservas. No se te cobrará nada más.')
  },
)

test('begins the paid period of an archived client only after the client has returned', async () => {
  const id = addGuest()
  buy(id, addPlan({ automations: [{ type: 'initiatePlan', startDate: 'nextMondaySP' }] }))
  await owner.callSeeing(withSeenClient(id), 'archiveClient', { clientId: id })
  at('2027-02-10T10:00:00Z')
  await expect(owner.call('stripeInitiateService', id, null)).rejects.toThrow('clientArchived')
  expect(dataOf(id)).toMatchObject({ archived: true, planActive: false })
  await owner.call('reactivateClient', id)
  at('2027-02-11T10:00:00Z')
  expect(dataOf(id).current_period_end!.toISOString()).toContain('2027-03-10T23:00')
})

test.each(['2027-02-01T07:00:00Z', '2027-02-01T12:00:00Z', '2027-02-01T17:00:00Z'])(
  'neither charges nor announces a payment on the day on which the team archives a client: next payment at %s',
  async nextPayment => {
    const id = addGuest()
    const email = `${id}@example.com`
    transaction(() => db.Clients.change(id, ({ personalData }) => (personalData.email = email)))
    at(nextPayment.replace('02-01', '01-01'))
    buy(id, addPlan({ automations: [{ type: 'initiatePlan', startDate: 'buyDaySP' }] }))
    at('2027-01-02T10:00:00Z')
    const archivedAt = new Date('2027-02-01T12:00:00Z')
    const findNextCharge = async () => {
      const page = { item: false, loadNewer: false, has_more: false } as const
      const { stripeCustomer = '' } = dataOf(id)
      return (await owner.call('stripeInvoicesList', { stripeCustomer, ...page })).data[0]!.nextCharge
    }
    expect(await findNextCharge()).toBeDefined()
    await owner.call('updateClientAccount', { _id: id, archivedAt }, false)
    expect(await findNextCharge()).toBeUndefined()
    for (const hour of ['08', '13', '18']) at(`2027-02-01T${hour}:00:00Z`)
    at('2027-04-02T10:00:00Z')
    expect(invoicesOf(id)).toHaveLength(1)
    expect(dataOf(id)).toMatchObject({ status: 'canceled', archived: true })
    const [last] = mailsNewestFirst().filter(({ to }) => to === email)
    expect(last!.text, 'the paid period was complete').toContain(
      'documentos, grupos ni reservas. No se te cobrará',
    )
  },
)

test('lets only the team undo a cancellation if archiving would cut the next period short', async () => {
  setNow(null)
  const { stripeSubscription: subscriptionId, current_period_end: end } = dataOf(CLIENT)
  const [other, yearly] = [addPlan(), addPlan({ frecuency: '12' })]
  await cancelPlan(CLIENT)
  const planArchiving = (moment: Date, hours: number) => {
    const archivedAt = new Date(+moment + hours * 3_600_000)
    return owner.call('updateClientAccount', { _id: CLIENT, archivedAt }, false)
  }
  const undoCancellation = () => codeOf(client.call('stripeReactivateSubscription', subscriptionId!, null))
  const changeTo = (plan: string) => codeOf(client.call('stripeChangeToOtherSub', CLIENT, null, plan))
  await planArchiving(end!, 24)
  expect(await undoCancellation()).toBe('notRenewable')
  expect(await changeTo(other)).toBe('notRenewable')
  await owner.call('stripeReactivateSubscription', subscriptionId!, null)
  expect(dataOf(CLIENT).archivedAt).toBeUndefined()
  await cancelPlan(CLIENT)
  // The client will be archived three hours before the end of the next paid period. Such a small difference is
  // accepted.
  await planArchiving(endOfNextPeriod(db.CardSubscriptions.findOne(subscriptionId!)!), -3)
  expect(await changeTo(yearly)).toBe('notRenewable')
  expect(await undoCancellation()).toBe('done')
  expect([await changeTo(yearly), await changeTo(other)]).toEqual(['notRenewable', 'done'])
  expect(dataOf(CLIENT).archivedAt).toBeDefined()
  await owner.call('removeArchiveClient', { clientId: CLIENT })
})

test('lets archived clients continue a canceled plan only if its present period was not refunded', async () => {
  setNow(null)
  const { stripeSubscription: subscriptionId, stripeCustomer: customer } = dataOf(CLIENT)
  const other = addPlan()
  const archive = async () => {
    await cancelPlan(CLIENT)
    await owner.call('archiveClient', { clientId: CLIENT })
  }
  const keepPlan = () => codeOf(client.call('stripeReactivateSubscription', subscriptionId!, null))
  await archive()
  expect(await keepPlan()).toBe('done')
  expect(dataOf(CLIENT).archived).toBeUndefined()
  await archive()
  // Subscriptions in old data do not store their invoice.
  transaction(() => db.CardSubscriptions.change(subscriptionId!, draft => delete draft.invoice))
  const { _id: invoiceId, total: amount } = db.CardInvoices.findOne(
    { customer, status: 'paid' },
    { sort: { createdAt: -1 } },
  )!
  await owner.call('createCreditNote', { invoiceId, amount })
  expect(await keepPlan()).toBe('notRenewable')
  expect(await codeOf(client.call('stripeChangeToOtherSub', CLIENT, null, other))).toBe('notRenewable')
  expect(dataOf(CLIENT)).toMatchObject({ archived: true, cancel_at_period_end: true })
  await owner.call('reactivateClient', CLIENT)
})

test('hides the planned day of archiving from clients, and shows archived clients only completed events', async () => {
  setNow(null)
  automate(CLIENT, archivingAfter('30'))
  const archivedAt = new Date(Date.now() + 40 * 86_400_000)
  transaction(() => db.Clients.change(CLIENT, draft => (draft.subscriptionData.archivedAt = archivedAt)))
  await client.subscribe('clientProfileByID', CLIENT)
  const [own] = client.documents('Clients') as Client[]
  for (const field of ['activeUntil', 'archivedAt']) expect(own!.subscriptionData).not.toHaveProperty(field)
  const task = { clientId: CLIENT, type: 'workout', professionalId: '', date: new Date() } as const
  const [open, done] = transaction(() =>
    [false, true].map(completed => db.CalEvents.insert({ ...task, title: 'Fuerza', completed })),
  ) as [string, string]
  const findShownEvents = async () => {
    const [from, until] = [-60_000, 60_000].map(by => new Date(Date.now() + by)) as [Date, Date]
    const { userId } = db.Clients.findOne(CLIENT)!
    const shownIds: string[][] = []
    for (const subscribe of [
      () => client.subscribe('calEventsScheduleClient', CLIENT, from, until),
      () => client.subscribe('calEvents', userId!, 1, from, 50),
    ]) {
      const end = await subscribe()
      const ids = client.documents('CalEvents').map(({ _id }) => _id)
      shownIds.push([open, done].filter(id => ids.includes(id)))
      end()
    }
    expect(shownIds[0]).toEqual(shownIds[1])
    return shownIds[0]
  }
  expect(await findShownEvents()).toEqual([open, done])
  setArchived(CLIENT)
  expect(await findShownEvents()).toEqual([done])
})
