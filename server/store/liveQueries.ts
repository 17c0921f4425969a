/**
 * Live queries. A `Reader` runs a function and remembers every query that the function makes. When a later commit may
 * have changed a result, the reader calls `onPossibleChange`, so that the function can be run again. Subscriptions keep
 * pages up to date in this way.
 *
 * Equal queries of several readers share one `LiveQuery`, whose result is computed once. A changed document is compared
 * only with the queries that look for one of its index values, and with queries that use no index.
 */
import { Query, type Change, type Stored } from '@/both/query'
import { queryKey, type FindOptions, type Selector } from '@/both/selector'
import { Index } from './keys'
import type { Rows } from './rows'

type Result = readonly Stored[] | number
type Read = (query: Query, before: Result | undefined) => Result

/** A query that one or more readers follow. Its result is computed once for all of them. */
class LiveQuery {
  readonly readers = new Set<Reader>()
  private cachedResult?: Result
  private isCurrent = false

  constructor(
    private readonly query: Query,
    private readonly read: Read,
    readonly forget: () => void,
  ) {}

  /** Returns the same object (`===`) for as long as the result stays the same. */
  get result() {
    if (!this.isCurrent) this.cachedResult = this.read(this.query, this.cachedResult)
    this.isCurrent = true
    return this.cachedResult!
  }

  follow(changes: readonly Change[]) {
    if (!this.query.applyChanges(changes)) return
    this.isCurrent = false
    for (const reader of this.readers) reader.onPossibleChange()
  }
}

let reading: Reader | undefined
const readAs = <T>(reader: Reader, work: () => T) => {
  reading = reader
  try {
    return work()
  } finally {
    reading = undefined
  }
}

/** Runs a function that makes queries, and reports when their results may have changed. */
export class Reader {
  private results = new Map<LiveQuery, Result>()

  /** `onPossibleChange` is called after each commit that may have changed the result of a remembered query. */
  constructor(readonly onPossibleChange: () => void) {}

  /**
   * Runs `work` and remembers every query it makes, even if it throws. Queries of the previous run are forgotten,
   * unless `work` makes them again.
   */
  run<T>(work: () => T): T {
    const before = this.results
    this.results = new Map()
    try {
      return readAs(this, work)
    } finally {
      for (const liveQuery of before.keys()) if (!this.results.has(liveQuery)) this.unfollow(liveQuery)
    }
  }

  /** Whether one of the remembered queries now has another result. */
  get isOutdated() {
    for (const [liveQuery, result] of this.results) if (liveQuery.result !== result) return true
    return false
  }

  end() {
    for (const liveQuery of this.results.keys()) this.unfollow(liveQuery)
    this.results.clear()
  }

  follow(liveQuery: LiveQuery) {
    liveQuery.readers.add(this)
    this.results.set(liveQuery, liveQuery.result)
    return liveQuery.result
  }

  private unfollow(liveQuery: LiveQuery) {
    liveQuery.readers.delete(this)
    if (!liveQuery.readers.size) liveQuery.forget()
  }
}

const list: Read = (query, before) => query.answer(before as readonly Stored[] | undefined)
const count: Read = query => query.count()

/**
 * A query with more index values than this is compared with every changed document, which takes less time than to index
 * the query.
 */
const MOST_KEYS = 100

/** The live queries of one collection. */
export class LiveQueries {
  private readonly queries = new Map<string, LiveQuery>()
  /**
   * `indexes` finds the queries that a changed document may concern, by the index values of the document.
   * `queriesWithoutKeys` use no index, and are checked for every change.
   */
  private readonly indexes = new Map<string, Index<LiveQuery>>()
  private readonly queriesWithoutKeys = new Set<LiveQuery>()

  constructor(private readonly rows: Rows) {}

  /**
   * Returns the result of a live query. Undefined if no `Reader` is running: the store then searches once, without
   * remembering the query.
   */
  find(selector: Selector, options: FindOptions) {
    return reading?.follow(this.getLiveQuery(list, selector, options)) as readonly Stored[] | undefined
  }

  count(selector: Selector) {
    return reading?.follow(this.getLiveQuery(count, selector, { fields: { _id: 1 } })) as number | undefined
  }

  follow(changes: readonly Change[]) {
    const concerning = new Map<LiveQuery, Change[]>()
    for (const change of changes) {
      for (const liveQuery of this.queriesFor(change)) {
        const ownChanges = concerning.get(liveQuery)
        if (ownChanges) ownChanges.push(change)
        else concerning.set(liveQuery, [change])
      }
    }
    for (const [liveQuery, ownChanges] of concerning) liveQuery.follow(ownChanges)
  }

  private queriesFor({ before, after }: Change) {
    const found = new Set(this.queriesWithoutKeys)
    for (const index of this.indexes.values()) {
      for (const value of [...index.valuesIn(before), ...index.valuesIn(after)]) {
        for (const liveQuery of index.at(value)) found.add(liveQuery)
      }
    }
    return found
  }

  private getLiveQuery(read: Read, selector: Selector, options: FindOptions) {
    const name = queryKey([read === count, selector, options])
    return this.queries.get(name) ?? this.createLiveQuery(name, read, selector, options)
  }

  private createLiveQuery(name: string, read: Read, selector: Selector, options: FindOptions) {
    const keys = this.rows.keysOf(selector)
    const isIndexed = keys && keys.length <= MOST_KEYS
    const liveQuery = new LiveQuery(new Query(this.rows, selector, options), read, () => {
      this.queries.delete(name)
      this.queriesWithoutKeys.delete(liveQuery)
      if (isIndexed) for (const { path, value } of keys) this.indexes.get(path)!.delete(value, liveQuery)
    })
    this.queries.set(name, liveQuery)
    if (isIndexed) for (const { path, value } of keys) this.indexOf(path).add(value, liveQuery)
    else this.queriesWithoutKeys.add(liveQuery)
    return liveQuery
  }

  private indexOf(path: string) {
    const index = this.indexes.get(path) ?? new Index<LiveQuery>(path)
    this.indexes.set(path, index)
    return index
  }
}
