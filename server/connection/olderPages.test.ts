import { afterAll, expect, test, vi } from 'vitest'
import { z } from 'zod'
import { encode } from '@/both/codec'
import type { CollectionName } from '@/both/collectionNames'
import { idOf, list, method, text } from '@/both/contract/define'
import { ACCOUNTS, CLIENT, PROFESSIONAL } from '../demo/core'
import { afterCommit, db } from '../store/store'
import { codeOf, startTestServer } from '../testing'
import { setNow } from '../time/clock'
import { readArguments } from './olderArguments'

const server = await startTestServer()
afterAll(server.stop)

const id = idOf('Clients')
const when = z.date()
const ABSENT = [null, Number.NaN, '']
/**
 * The declared type, the value that the page sends, and the converted value. If there is no converted value, the sent
 * value must be refused.
 */
const CASES: [declared: z.ZodType, sent: unknown, read?: unknown][] = [
  ...ABSENT.map((sent): [z.ZodType, unknown, unknown] => [id.optional(), sent, undefined]),
  ...[undefined, ...ABSENT].map((sent): [z.ZodType, unknown, unknown] => [when.nullable(), sent, null]),
  ...ABSENT.map((sent): [z.ZodType, unknown] => [id, sent]),
  [id, { _id: 'a', name: 'Eva' }, 'a'],
  [list(id, 2), ['a', { id: 'b' }], ['a', 'b']],
  [id, { _id: { $ne: '' } }],
  [z.number(), '27,5', 27.5],
  [z.int().min(0), '7', 7],
  [z.number(), '1.500'],
  [z.number(), 'seven'],
  [text(2), 7, '7'],
  [z.boolean(), 'no', false],
  [z.boolean(), 'perhaps'],
  [z.union([z.literal(1), z.literal(-1)]), '-1', -1],
  [z.union([z.literal('all'), when]), '2027-01-31', new Date('2027-01-30T11:00Z')],
  [when, '2027-02-31'],
  // If the type allows a text or an object, only the field of the object is converted, not the whole object.
  [text().or(z.object({ id, at: text(9) })), { id: 'a', at: 12 }, { id: 'a', at: '12' }],
  [text().or(z.object({ id, at: when })), { id: 'a', at: 'noon' }],
  [list(id.optional(), 1000), Array(1000).fill('')],
  // Converting one field leaves the others as they are.
  [z.object({ a: z.unknown(), b: id.optional() }), { a: ['', null, '7'], b: '' }, { a: ['', null, '7'] }],
]

test('arguments of older pages are only converted if the contract has refused them', async () => {
  const owner = await server.connectAs(ACCOUNTS.professional)
  await owner.call('registerActivityInApp', 'x', 'browser', '1', 'Pacific/Auckland', 0)
  const { userId } = db.Professionals.findOne(PROFESSIONAL)!
  for (const [declared, sent, ...read] of CASES) {
    const { args } = method('signedIn', [declared], z.undefined())
    const { success, data } = readArguments(args, [sent, 'given up'], userId)
    expect(success ? data : [], `${declared.type} ${encode(sent)}`).toEqual(read)
  }
  owner.close()
})

test('older pages may omit arguments that were added later: lists then return their first page', async () => {
  const userId = db.Clients.findOne(CLIENT)!.userId
  const { _id: groupId } = db.CommunityGroups.findOne()!
  const lists: [email: string, name: string, collection: CollectionName, ...args: unknown[]][] = [
    [ACCOUNTS.professional, 'allReceipts', 'Receipts'],
    [ACCOUNTS.professional, 'allClientsToDashboardPT', 'Clients'],
    [
      ACCOUNTS.professional,
      'allExercises',
      'Exercises',
      undefined,
      undefined,
      undefined,
      undefined,
      undefined,
    ],
    [ACCOUNTS.professional, 'allCalEventsCommunity', 'CalEventsCommunity', { groupId }],
    [ACCOUNTS.client, 'calEvents', 'CalEvents', userId],
    // These publications are called by their old names.
    [ACCOUNTS.professional, 'allClients', 'Clients'],
    [ACCOUNTS.client, 'clientByUserId', 'Clients', userId],
  ]
  for (const [email, name, collection, ...args] of lists) {
    const page = await server.connectAs(email)
    await page.subscribe(name as never, ...(args as never))
    expect(page.documents(collection).length, name).toBeGreaterThan(0)
    page.close()
  }
  const owner = await server.connectAs(ACCOUNTS.professional)
  await owner.subscribe('allWorkouts')
  expect(owner.documents('Workouts').some(({ exercises }) => exercises?.length)).toBe(true)
  owner.close()
})

test('calls of removed methods and publications succeed, change nothing and return nothing', async () => {
  const changed = vi.fn()
  afterCommit(changed)
  for (const email of [undefined, ACCOUNTS.client]) {
    const page = await server.connectAs(email)
    changed.mockClear()
    expect(await page.askAnything('findClientByEmail', [ACCOUNTS.client])).toBeUndefined()
    await page.subscribe('clientByEmail' as never, ...([ACCOUNTS.client] as never))
    expect(page.messages.filter(({ type }) => type === 'documents')).toEqual([])
    expect(changed).not.toHaveBeenCalled()
    expect(await codeOf(page.subscribe('allClients' as never, ...([] as never)))).toBe(
      email ? 'notAllowed' : 'notSignedIn',
    )
    page.close()
  }
})

test('calls in the format of older pages succeed and do their work once', async () => {
  const owner = await server.connectAs(ACCOUNTS.professional)
  const client = await server.connectAs(ACCOUNTS.client)
  const event = db.NutritionPlans.findOne({ team: PROFESSIONAL })!
  const ofPlan = () => db.CalEventsNutrition.find({ clientId: CLIENT, daysRepeat: 'L,X hasta 17/03/2027' })
  setNow(new Date('2027-03-01T12:00Z'))
  const gift = {
    typeEvent: 'plan de nutrición',
    event,
    selectedClients: [CLIENT],
    allClientsCheck: false,
    dateObject: new Date('2027-03-08T00:00Z'),
    offset: Number.NaN,
    repeatValue: 'true',
    repeatDates: { weekDaysArray: [null, true, false, true], toDateRepeat: new Date('2027-03-17T12:00Z') },
  }
  const give = (...filterTags: string[]) =>
    codeOf(owner.askAnything('assignMassiveEvents', [{ ...gift, filterTags }]))
  // Pages of an older version of the application do not send whether clients need one of the tags or both, so a call
  // with two tags is refused.
  expect([await give('online', 'con bono'), await give()]).toEqual(['unclearTags', 'done'])
  setNow(null)
  expect(ofPlan().map(({ day }) => day)).toEqual(['2027-03-08', '2027-03-10', '2027-03-15', '2027-03-17'])

  const all = { _collaborator: 'sampleCollaborator1', _profId: PROFESSIONAL, _clients: [], _allClients: true }
  expect(await codeOf(owner.askAnything('assignClientToCollaborator', [all]))).toBe('nobodyNamed')

  const sent = db.Messages.count({})
  const message = { _content: 'Hecho', _to: PROFESSIONAL, _target: 'clients', _isMassive: false }
  await client.askAnything('addMessage', [{ ...message, _calEventCompleted: true }])
  expect(db.Messages.count({})).toBe(sent)
  for (const page of [owner, client]) page.close()
})
