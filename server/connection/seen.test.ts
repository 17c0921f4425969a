import { afterAll, beforeAll, expect, it } from 'vitest'
import type { CollectionName } from '@/both/collectionNames'
import type { CalEvent } from '@/both/contract/calEvents'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionVoucher } from '@/both/contract/vouchers'
import type { Workout } from '@/both/contract/workouts'
import { randomId } from '@/both/ids'
import { factsOf, partsOf, type News, type Seen } from '@/both/seen'
import { endSubscription } from '../areas/payments'
import { changeVoucher } from '../areas/vouchers'
import { clientId, PROFESSIONAL } from '../demo/core'
import { mailsNewestFirst } from '../mails/outbox'
import { db, transaction } from '../store/store'
import { startTeamServer, type TestClient } from '../testing'
import { addGuest, addPlan, at, breakCard, buy, dataOf } from '../testingPlans'
import { now, setNow } from '../time/clock'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const HOUR = 3_600_000
const later = (hours: number) => new Date(now().getTime() + hours * HOUR)

const onShow = (collection: CollectionName, _id: string, document = db[collection].findOne(_id)!): Seen[] => {
  const parts = partsOf(collection, document).map(part => ({ part: part._id, facts: part.facts }))
  return [...parts, { facts: factsOf(collection, document, now()) }].map(seen => ({
    collection,
    _id,
    ...seen,
  }))
}
/** Returns the session as the page gets it, with fields that are not stored. */
const openSession = async (id: string) => {
  const end = await server.owner.subscribe('liveSessionById', id)
  const [session] = server.owner.documents('LiveSessions')
  end()
  return session
}
const newsOf = (answer: Promise<unknown>): Promise<News | undefined> =>
  answer.then(
    () => undefined,
    ({ refusal }) => refusal.news ?? Promise.reject(new Error(refusal.code)),
  )

const addTask = (fields: Partial<CalEvent>) =>
  transaction(() =>
    db.CalEvents.insert({
      clientId: addGuest(),
      professionalId: PROFESSIONAL,
      type: 'workout',
      title: 'Pierna',
      date: later(1),
      completed: false,
      removed: false,
      updatedAt: now(),
      ...fields,
    } as CalEvent),
  )
const answer = (id: string) =>
  transaction(() => db.CalEvents.change(id, event => Object.assign(event, { completed: true })))
const subscriber = () => {
  const id = addGuest()
  buy(id, addPlan({ name: 'Plata' }))
  return id
}
const addSession = (fields: Partial<LiveSession> = {}) =>
  transaction(() =>
    db.LiveSessions.insert({
      title: 'HIIT',
      owner: PROFESSIONAL,
      date: later(9),
      duration: 45,
      sessionType: 'face2face',
      public: true,
      participants: [],
      updatedAt: now(),
      ...fields,
    }),
  )
const book = (id: string) => server.owner.call('addLiveSessionClient', id, clientId(5))
/** Creates a series of two sessions, and returns the id of the first. */
const addSeries = () => {
  const repeatSession = `series ${randomId()}`
  const [id] = [addSession({ repeatSession }), addSession({ repeatSession })]
  return id
}
const otherDateOf = (id: string) =>
  db.LiveSessions.find({ repeatSession: db.LiveSessions.findOne(id)!.repeatSession, _id: { $ne: id } })[0]!
    ._id
const removeSeries: Case['act'] = (who, seen, id) =>
  who.callSeeing(seen, 'deleteMeeting', id, db.LiveSessions.findOne(id)!.repeatSession)
const formIds = () => db.Forms.find({ owner: PROFESSIONAL }).map(({ _id }) => _id)
const calling = { clientId: (id: string) => ({ clientId: id }) }

interface Case {
  collection: CollectionName
  make: () => string
  /** A change by another user, made while the page asks for confirmation. */
  meanwhile: (id: string) => unknown
  act: (who: TestClient, seen: readonly Seen[], id: string) => Promise<unknown>
}
const archive: Case['act'] = (who, seen, id) => who.callSeeing(seen, 'archiveClient', calling.clientId(id))

it.each<[fact: string, what: string, Case]>([
  [
    'result',
    'a workout is deleted',
    {
      collection: 'CalEvents',
      make: () => addTask({}),
      meanwhile: answer,
      act: (who, seen, _id) => who.callSeeing(seen, 'removeEventToClient', { _id }),
    },
  ],
  [
    'answers',
    'a task gets another form',
    {
      collection: 'CalEvents',
      make: () => addTask({ type: 'programForm', formId: formIds()[0] }),
      meanwhile: answer,
      act(who, seen, id) {
        const { title, date, formId } = db.CalEvents.findOne(id)!
        const start = { title, date, formId }
        return who.callSeeing(seen, 'updateEventToClient', { ...start, formId: formIds()[1] }, id, start)
      },
    },
  ],
  [
    'done',
    'a completed workout is moved to another day',
    {
      collection: 'CalEvents',
      make: () => addTask({}),
      meanwhile: answer,
      act(who, seen, id) {
        const { title, date } = db.CalEvents.findOne(id)!
        return who.callSeeing(seen, 'updateEventToClient', { title, date: later(48) }, id, { title, date })
      },
    },
  ],
  [
    'begun',
    'a session is deleted',
    {
      collection: 'LiveSessions',
      make: () => addSession({ date: later(1) }),
      meanwhile: () => setNow(later(2)),
      act: (who, seen, id) => who.callSeeing(seen, 'deleteMeeting', id),
    },
  ],
  [
    'booked',
    'a session is deleted',
    {
      collection: 'LiveSessions',
      make: addSession,
      meanwhile: book,
      act: (who, seen, id) => who.callSeeing(seen, 'deleteMeeting', id),
    },
  ],
  [
    'series',
    'a series is deleted and another session of it was booked',
    {
      collection: 'LiveSessions',
      make: addSeries,
      meanwhile: id => book(otherDateOf(id)),
      act: removeSeries,
    },
  ],
  [
    'series',
    'a series is deleted and another session of it was moved',
    {
      collection: 'LiveSessions',
      make: addSeries,
      meanwhile: id =>
        server.owner.call('editMeetingDate', { _liveSessionId: otherDateOf(id), _dateTime: later(30) }),
      act: removeSeries,
    },
  ],
  [
    'paid',
    'a receipt is deleted',
    {
      collection: 'Receipts',
      make: () => db.Receipts.findOne({ professionalId: PROFESSIONAL, state: 'pending' })!._id,
      meanwhile: receiptId => server.owner.call('updateReceiptState', { receiptId, newState: 'payed' }),
      act: (who, seen, receiptId) => who.callSeeing(seen, 'removeReceipt', { receiptId }),
    },
  ],
  [
    'taken',
    'a client is booked and the last place was taken',
    {
      collection: 'LiveSessions',
      make: () => addSession({ limit: 1 }),
      meanwhile: id =>
        transaction(() => db.LiveSessions.change(id, draft => void draft.participants!.push(addGuest()))),
      act: (who, seen, id) => who.callSeeing(seen, 'addLiveSessionClient', id, clientId(5)),
    },
  ],
  [
    'version',
    'a workout of the library is deleted',
    {
      collection: 'Workouts',
      make: () => db.Workouts.findOne({ owner: PROFESSIONAL, removed: { $ne: true } })!._id,
      meanwhile: id =>
        transaction(() => db.Workouts.change(id, (draft: Workout) => (draft.updatedAt = later(1)))),
      act: (who, seen, id) => who.callSeeing(seen, 'removeWorkout', id),
    },
  ],
  [
    'plan',
    'a guest is archived',
    { collection: 'Clients', make: addGuest, meanwhile: id => buy(id, addPlan()), act: archive },
  ],
  [
    'plan',
    'a guest is deleted',
    {
      collection: 'Clients',
      make: addGuest,
      meanwhile: id => buy(id, addPlan()),
      act: (who, seen, id) => who.callSeeing(seen, 'deleteClient', id),
    },
  ],
  [
    'used',
    'a voucher is deleted',
    {
      collection: 'Clients',
      make: () => {
        const id = addGuest()
        const voucher = {
          id: `voucher ${id}`,
          name: 'Diez',
          sessions: '10',
          updatedAt: now(),
        } as SessionVoucher
        transaction(() =>
          db.Clients.change(id, draft => (draft.subscriptionData.sessionVouchers = [voucher])),
        )
        return id
      },
      meanwhile: id =>
        transaction(() => changeVoucher(id, `voucher ${id}`, voucher => void (voucher.consumedSessions = 1))),
      act: (who, seen, id) =>
        who.callSeeing(seen, 'removeSessionVoucherToClient', { clientId: id, voucherId: `voucher ${id}` }),
    },
  ],
  [
    'paidUntil',
    'a client becomes a guest',
    {
      collection: 'Clients',
      make: subscriber,
      meanwhile: id =>
        transaction(() =>
          db.Clients.change(id, draft => (draft.subscriptionData.current_period_end = later(9999))),
        ),
      act: (who, seen, id) => who.callSeeing(seen, 'stripeChangeToGuest', id, null),
    },
  ],
  [
    'ending',
    'a plan is changed',
    {
      collection: 'Clients',
      make: subscriber,
      meanwhile: id =>
        server.owner.call('stripeCancelSubscription', dataOf(id).stripeSubscription!, null, 'Nora'),
      act: (who, seen, id) =>
        who.callSeeing(seen, 'stripeChangeToOtherSub', id, null, addPlan({ name: 'Otro' })),
    },
  ],
])(
  'refuses with the news "%s" when %s, and accepts the call once the user has seen them',
  async (fact, _what, testCase) => {
    const id = testCase.make()
    const opened = testCase.collection === 'LiveSessions' ? await openSession(id) : undefined
    const seen = onShow(testCase.collection, id, opened)
    await testCase.meanwhile(id)
    const stored = db[testCase.collection].findOne(id)
    const mails = mailsNewestFirst().length
    const news = await newsOf(testCase.act(server.owner, seen, id))
    expect(news?.fact).toBe(fact)
    expect([db[testCase.collection].findOne(id), mailsNewestFirst().length]).toEqual([stored, mails])
    expect(await newsOf(testCase.act(server.owner, [news!], id))).toBeUndefined()
    expect(db[testCase.collection].findOne(id)).not.toEqual(stored)
    setNow(null)
  },
)

it.each<[what: string, make: () => string, meanwhile: (id: string) => unknown]>([
  [
    'the bank refuses a renewal',
    () => {
      const id = addGuest()
      buy(id, addPlan({ trialPeriod: 7 }))
      breakCard(id)
      return id
    },
    id => at(new Date(+dataOf(id).current_period_end! + HOUR).toISOString()),
  ],
  [
    'the bank refuses the first payment for a plan that the client has had before',
    () => {
      const id = subscriber()
      transaction(() => endSubscription(db.Clients.findOne(id)!, 'canceled', now()))
      return id
    },
    id => buy(id, dataOf(id).plan_id!, { card: 'failed' }),
  ],
])('does not report a payment when %s', async (_what, make, meanwhile) => {
  const id = make()
  const seen = onShow('Clients', id)
  const before = dataOf(id)
  await meanwhile(id)
  expect(dataOf(id).current_period_end).not.toEqual(before.current_period_end)
  expect(await newsOf(archive(server.owner, seen, id))).toBeUndefined()
  setNow(null)
})

it('asks for no confirmation after normal edits or on older pages, and reveals no news to strangers', async () => {
  const [edited, old, others] = [addTask({}), addTask({}), addTask({})]
  const seen = [edited, old, others].flatMap(id => onShow('CalEvents', id))
  for (const id of [edited, old, others]) answer(id)
  const { title, date } = db.CalEvents.findOne(edited)!
  const start = { title, date }
  await server.owner.callSeeing(seen, 'updateEventToClient', { ...start, title: 'Espalda' }, edited, start)
  await server.owner.call('removeEventToClient', { _id: old })
  const stranger = server.stranger.callSeeing(seen, 'removeEventToClient', { _id: others })
  expect(await stranger.catch(({ refusal }) => [refusal.code, refusal.news])).toEqual(['notFound', undefined])
  expect([edited, old, others].map(id => db.CalEvents.findOne(id)!.removed)).toEqual([false, true, false])
})

it('asks for no confirmation about changes in a series that the page already showed', async () => {
  const id = addSeries()
  const end = await server.owner.subscribe('liveSessionById', id)
  await server.owner.call('editMeetingDate', { _liveSessionId: otherDateOf(id), _dateTime: later(30) })
  await book(otherDateOf(id))
  const seen = onShow('LiveSessions', id, server.owner.documents('LiveSessions')[0])
  end()
  expect(await newsOf(removeSeries(server.owner, seen, id))).toBeUndefined()
})
