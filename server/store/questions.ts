import { Query, type Change, type Stored } from '@/both/query'
import { questionKey, type FindOptions, type Selector } from '@/both/selector'
import { Index } from './keys'
import type { Rows } from './rows'

type Answer = readonly Stored[] | number
type Read = (query: Query, before: Answer | undefined) => Answer

/** One question to one collection, answered once for all who ask it. */
class Question {
  readonly readers = new Set<Reader>()
  private known?: Answer
  private isCurrent = false

  constructor(
    private readonly query: Query,
    private readonly read: Read,
    readonly forget: () => void,
  ) {}

  /** The same value for as long as it is the same answer. */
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

/** Somebody whose work rests on answers of the store. */
export class Reader {
  private answers = new Map<Question, Answer>()

  /** `disturb` is called after each commit that may have changed an answer. */
  constructor(readonly disturb: () => void) {}

  /** Runs `work` and notes everything it asks the store, also when it throws. */
  run<T>(work: () => T): T {
    const before = this.answers
    this.answers = new Map()
    try {
      return readAs(this, work)
    } finally {
      for (const question of before.keys()) if (!this.answers.has(question)) this.leave(question)
    }
  }

  /** Whether the same work would read something else now. */
  get isOutdated() {
    for (const [question, answer] of this.answers) if (question.answer !== answer) return true
    return false
  }

  end() {
    for (const question of this.answers.keys()) this.leave(question)
    this.answers.clear()
  }

  ask(question: Question) {
    question.readers.add(this)
    this.answers.set(question, question.answer)
    return question.answer
  }

  private leave(question: Question) {
    question.readers.delete(this)
    if (!question.readers.size) question.forget()
  }
}

const list: Read = (query, before) => query.answer(before as readonly Stored[] | undefined)
const count: Read = query => query.count()

/** With more keys than this, a question costs less when it is asked about every change. */
const MOST_KEYS = 100

/** The questions to one collection that somebody follows. */
export class Questions {
  private readonly asked = new Map<string, Question>()
  /** The questions that a change may concern, by the values that its document holds, and those that any may. */
  private readonly indexes = new Map<string, Index<Question>>()
  private readonly others = new Set<Question>()

  constructor(private readonly rows: Rows) {}

  /** The answer when somebody reads who follows it. */
  find(selector: Selector, options: FindOptions) {
    return reading?.ask(this.obtain(list, selector, options)) as readonly Stored[] | undefined
  }

  count(selector: Selector) {
    return reading?.ask(this.obtain(count, selector, { fields: { _id: 1 } })) as number | undefined
  }

  follow(changes: readonly Change[]) {
    const concerning = new Map<Question, Change[]>()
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
    const question = new Question(new Query(this.rows, selector, options), read, () => {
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
    const index = this.indexes.get(path) ?? new Index<Question>(path)
    this.indexes.set(path, index)
    return index
  }
}
