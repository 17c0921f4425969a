/**
 * Live queries. A `Reader` runs a function and remembers every query that the function makes. When a later commit may
 * have changed a result, the reader calls `disturb`, so that the function can be run again. Subscriptions keep pages up
 * to date in this way.
 *
 * Equal queries of several readers share one `LiveQuery`, whose result is computed once. A changed document is compared
 * only with the queries to which its index values lead, and with queries that have no index values.
 */
import { Query, type Change, type Stored } from '@/both/query'
import { questionKey, type FindOptions, type Selector } from '@/both/selector'
import { Index } from './keys'
import type { Rows } from './rows'

type Answer = readonly Stored[] | number
type Read = (query: Query, before: Answer | undefined) => Answer

/** A query that one or more readers follow. Its result is computed once for all of them. */
class LiveQuery {
  readonly readers = new Set<Reader>()
  private known?: Answer
  private isCurrent = false

  constructor(
    private readonly query: Query,
    private readonly read: Read,
    readonly forget: () => void,
  ) {}

  /** Returns the same object (`===`) for as long as the result stays the same. */
  get answer() {
    if (!this.isCurrent) this.known = this.read(this.query, this.known)
    this.isCurrent = true
    return this.known!
  }

  follow(changes: readonly Change[]) {
    if (!this.query.follow(changes)) return
    this.isCurrent = false
    for (const reader of this.readers) reader.disturb()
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
  private answers = new Map<LiveQuery, Answer>()

  /** `disturb` is called after each commit that may have changed the result of a remembered query. */
  constructor(readonly disturb: () => void) {}

  /**
   * Runs `work` and remembers every query it makes, even if it throws. Queries of the previous run are forgotten,
   * unless `work` makes them again.
   */
  run<T>(work: () => T): T {
    const before = this.answers
    this.answers = new Map()
    try {
      return readAs(this, work)
    } finally {
      for (const question of before.keys()) if (!this.answers.has(question)) this.leave(question)
    }
  }

  /** Whether the remembered queries would return something else now. */
  get isOutdated() {
    for (const [question, answer] of this.answers) if (question.answer !== answer) return true
    return false
  }

  end() {
    for (const question of this.answers.keys()) this.leave(question)
    this.answers.clear()
  }

  ask(question: LiveQuery) {
    question.readers.add(this)
    this.answers.set(question, question.answer)
    return question.answer
  }

  private leave(question: LiveQuery) {
    question.readers.delete(this)
    if (!question.readers.size) question.forget()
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
  private readonly asked = new Map<string, LiveQuery>()
  /**
   * `indexes` finds the queries that a changed document may concern, by its index values. `others` have no index
   * values, and are checked for every change.
   */
  private readonly indexes = new Map<string, Index<LiveQuery>>()
  private readonly others = new Set<LiveQuery>()

  constructor(private readonly rows: Rows) {}

  /** Returns undefined if no `Reader` is running. The store then searches once, without remembering the query. */
  find(selector: Selector, options: FindOptions) {
    return reading?.ask(this.obtain(list, selector, options)) as readonly Stored[] | undefined
  }

  count(selector: Selector) {
    return reading?.ask(this.obtain(count, selector, { fields: { _id: 1 } })) as number | undefined
  }

  follow(changes: readonly Change[]) {
    const concerning = new Map<LiveQuery, Change[]>()
    for (const change of changes) {
      for (const question of this.concernedBy(change)) {
        const its = concerning.get(question)
        if (its) its.push(change)
        else concerning.set(question, [change])
      }
    }
    for (const [question, its] of concerning) question.follow(its)
  }

  private concernedBy({ before, after }: Change) {
    const found = new Set(this.others)
    for (const index of this.indexes.values()) {
      for (const value of [...index.valuesIn(before), ...index.valuesIn(after)]) {
        for (const question of index.at(value)) found.add(question)
      }
    }
    return found
  }

  private obtain(read: Read, selector: Selector, options: FindOptions) {
    const name = questionKey([read === count, selector, options])
    return this.asked.get(name) ?? this.begin(name, read, selector, options)
  }

  private begin(name: string, read: Read, selector: Selector, options: FindOptions) {
    const keys = this.rows.keysOf(selector)
    const isLed = keys && keys.length <= MOST_KEYS
    const question = new LiveQuery(new Query(this.rows, selector, options), read, () => {
      this.asked.delete(name)
      this.others.delete(question)
      if (isLed) for (const { path, value } of keys) this.indexes.get(path)!.delete(value, question)
    })
    this.asked.set(name, question)
    if (isLed) for (const { path, value } of keys) this.indexOf(path).add(value, question)
    else this.others.add(question)
    return question
  }

  private indexOf(path: string) {
    const index = this.indexes.get(path) ?? new Index<LiveQuery>(path)
    this.indexes.set(path, index)
    return index
  }
}
