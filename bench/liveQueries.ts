/**
 * Compares the live queries of this system's cache with those of @tanstack/db, over the same 10,000 documents: 100
 * queries (60 by id, 40 by two fields, sorted, the first 20) and 300 single changes. After each change, all results are
 * updated and read.
 */
import {
  BTreeIndex,
  createCollection,
  createLiveQueryCollection,
  eq,
  and,
  localOnlyCollectionOptions,
} from '@tanstack/db'
import { effect, stop } from 'vue'
import type { AnyDocument } from '@/both/documents'
import type { ReadTable } from '@/both/tables'
import { deliver, tables, endSubscription } from '@/collections/cache'

const DOCUMENTS = 10_000
const CHANGES = 300

interface Event {
  _id: string
  clientId: string
  type: string
  rank: number
}
const TYPES = ['workout', 'cardio', 'bodyStats', 'nutritionPlan']

const random = (() => {
  let state = 7
  return (below: number) => (state = (state * 48271) % 2147483647) % below
})()
const eventOf = (index: number): Event => ({
  _id: `event${index}`,
  clientId: `client${random(100)}`,
  type: TYPES[random(4)]!,
  rank: random(1_000_000),
})

const documents = Array.from({ length: DOCUMENTS }, (_, index) => eventOf(index))
const ids = Array.from({ length: 60 }, () => `event${random(DOCUMENTS)}`)
const pairs = Array.from({ length: 40 }, (_, index) => ({
  clientId: `client${index}`,
  type: TYPES[index % 4]!,
}))
const changes = Array.from({ length: CHANGES }, () => eventOf(random(DOCUMENTS)))

type Results = string[][]
interface Round {
  setUp: number
  changing: number
  results: Results
}

/** Each round uses another collection, because the queries of the previous round may still be in memory. */
const COLLECTIONS = ['Activity', 'Notes', 'ProgramsNutrition', 'ConsentsLog', 'EmailRegister'] as const

const ours = (name: (typeof COLLECTIONS)[number]): Round => {
  const collection: ReadTable<AnyDocument> = tables[name]
  deliver(1, name, documents, [])
  const results: Results = []
  const started = performance.now()
  const queries = [
    ...ids.map(id => () => [collection.findOne(id)!]),
    ...pairs.map(pair => () => collection.find(pair, { sort: { rank: 1 }, limit: 20 })),
  ]
  const runners = queries.map((query, at) =>
    effect(() => void (results[at] = query().map(event => `${event._id}:${event.rank}`))),
  )
  const setUp = performance.now() - started
  for (const changed of changes) deliver(1, name, [changed], [])
  const changing = performance.now() - started - setUp
  runners.forEach(stop)
  endSubscription(1)
  return { setUp, changing, results: structuredClone(results) }
}

const theirs = async (): Promise<Round> => {
  const options = localOnlyCollectionOptions<Event, string>({
    getKey: event => event._id,
    initialData: documents,
  })
  const events = createCollection(options)
  await events.preload()
  // These indexes make @tanstack/db as fast as possible. An additional index on `rank` would make it several times
  // slower.
  events.createIndex(event => event._id, { indexType: BTreeIndex })
  events.createIndex(event => event.clientId, { indexType: BTreeIndex })
  events.createIndex(event => event.type, { indexType: BTreeIndex })
  const results: Results = []
  const started = performance.now()
  const queries = [
    ...ids.map(id =>
      createLiveQueryCollection(query =>
        query.from({ event: events }).where(({ event }) => eq(event._id, id)),
      ),
    ),
    ...pairs.map(({ clientId, type }) =>
      createLiveQueryCollection(query =>
        query
          .from({ event: events })
          .where(({ event }) => and(eq(event.clientId, clientId), eq(event.type, type)))
          .orderBy(({ event }) => event.rank)
          .limit(20),
      ),
    ),
  ]
  const read = (at: number) => (results[at] = queries[at]!.toArray.map(event => `${event._id}:${event.rank}`))
  await Promise.all(queries.map(query => query.preload()))
  queries.forEach((_, at) => read(at))
  const subscriptions = queries.map((query, at) => query.subscribeChanges(() => void read(at)))
  const setUp = performance.now() - started
  for (const changed of changes) events.update(changed._id, draft => void Object.assign(draft, changed))
  const changing = performance.now() - started - setUp
  queries.forEach((_, at) => read(at))
  subscriptions.forEach(subscription => subscription.unsubscribe())
  return { setUp, changing, results }
}

const median = (numbers: number[]) => numbers.toSorted((one, other) => one - other)[numbers.length >> 1]!

export const compareLiveQueries = async () => {
  const rounds: { ours: Round; theirs: Round }[] = []
  for (const collection of COLLECTIONS) rounds.push({ ours: ours(collection), theirs: await theirs() })
  const differing = rounds.findIndex(
    round => JSON.stringify(round.ours.results) !== JSON.stringify(round.theirs.results),
  )
  if (differing >= 0) throw new Error('The two libraries return different documents')
  const medianOf = (side: 'ours' | 'theirs', part: 'setUp' | 'changing') =>
    median(rounds.map(round => round[side][part]))
  return {
    ours: { setUp: medianOf('ours', 'setUp'), changing: medianOf('ours', 'changing') },
    theirs: { setUp: medianOf('theirs', 'setUp'), changing: medianOf('theirs', 'changing') },
  }
}
