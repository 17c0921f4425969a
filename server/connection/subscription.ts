import { isDeepStrictEqual } from 'node:util'
import type { CollectionName } from '@/both/collectionNames'
import type { ServerMessage } from '@/both/messages'
import { afterCommit, recordReads, shareAnswers, type Change, type Read } from '../store/store'
import { difference } from './difference'
import { Refused } from './refuse'

type Stored = { readonly _id: string }
type Found = { readonly counts?: Readonly<Record<string, number>> } & {
  readonly [Name in CollectionName]?: readonly Stored[]
}

/** Each document once. What the store has found needs no check, and is known by being frozen. */
const unique = (documents: readonly Stored[]) =>
  Object.isFrozen(documents)
    ? documents
    : [...new Map(documents.map(document => [document._id, document])).values()]

const running = new Set<Subscription>()

/** One publication that one connection follows, with what was sent to it. */
export class Subscription {
  private reads: Read[] = []
  private sent: Partial<Record<CollectionName, readonly Stored[]>> = {}
  private counts: Readonly<Record<string, number>> = {}

  constructor(
    private readonly id: number,
    private readonly publication: { collections: readonly CollectionName[]; run: () => Found },
    private readonly send: (message: ServerMessage) => void,
  ) {}

  start() {
    this.deliver(this.run())
    running.add(this)
    this.send({ type: 'ready', subscription: this.id })
  }

  end() {
    running.delete(this)
  }

  /** Who has lost the right to look sees the documents leave; they return with the right. */
  refresh() {
    try {
      this.deliver(this.run())
    } catch (error) {
      if (error instanceof Refused) this.deliver({})
      else console.error('A publication failed:', error)
    }
  }

  isTouchedBy(changes: Change[]) {
    return this.reads.some(({ collection, matches }) =>
      changes.some(
        change =>
          change.collection === collection &&
          ((change.before && matches(change.before)) || (change.after && matches(change.after))),
      ),
    )
  }

  private run() {
    this.reads = []
    return recordReads(this.reads, this.publication.run)
  }

  private deliver(found: Found) {
    for (const collection of this.publication.collections) {
      const documents = unique(found[collection] ?? [])
      const changed = difference(this.sent[collection] ?? [], documents)
      this.sent[collection] = documents
      if (changed) this.send({ type: 'documents', subscription: this.id, collection, ...changed })
    }
    const { counts = {} } = found
    if (isDeepStrictEqual(counts, this.counts)) return
    this.counts = counts
    this.send({ type: 'counts', subscription: this.id, counts })
  }
}

afterCommit(changes => {
  const touched = [...running].filter(subscription => subscription.isTouchedBy(changes))
  shareAnswers(() => touched.forEach(subscription => subscription.refresh()))
})
