import { isDeepStrictEqual } from 'node:util'
import type { CollectionName } from '@/both/collectionNames'
import type { ServerMessage } from '@/both/messages'
import { watched } from '../work/longWork'
import { Reader } from '../store/questions'
import { difference } from './difference'
import { newsOf, type Piece } from './news'
import { Refused } from './refuse'

type Stored = { readonly _id: string }
type Found = { readonly counts?: Readonly<Record<string, number>> } & {
  readonly [Name in CollectionName]?: readonly Stored[]
}

interface Receiver {
  send: (message: ServerMessage) => void
  sendPieces: (pieces: readonly Piece[]) => void
}

/** Each document once. What the store has found needs no check, and is known by being frozen. */
const unique = (documents: readonly Stored[]) =>
  Object.isFrozen(documents)
    ? documents
    : [...new Map(documents.map(document => [document._id, document])).values()]

/** For so long the news may keep others waiting, in ms. */
const TURN = 5
/** Subscriptions that may have something to tell. */
const waiting = new Set<Subscription>()
let isTelling = false

/** Calls get in between, and who has called gets the answer before the others get the news. */
const tellNews = () => {
  const end = performance.now() + TURN
  for (const subscription of waiting) {
    subscription.catchUp()
    if (performance.now() > end) break
  }
  isTelling = waiting.size > 0
  if (isTelling) setImmediate(tellNews)
}

/** One publication that one connection follows, with what was sent to it. */
export class Subscription {
  private readonly reader = new Reader(() => this.wait())
  private isOutdated = false
  private sent: Partial<Record<CollectionName, readonly Stored[]>> = {}
  private counts: Readonly<Record<string, number>> = {}

  constructor(
    private readonly id: number,
    private readonly publication: { name: string; collections: readonly CollectionName[]; run: () => Found },
    private readonly receiver: Receiver,
  ) {}

  start(before?: Subscription) {
    try {
      watched(this.publication.name, () => {
        const found = this.run()
        if (before) this.continue(before)
        this.deliver(found)
      })
      this.receiver.send({ type: 'ready', subscription: this.id })
    } catch (error) {
      this.end()
      throw error
    }
  }

  end() {
    this.reader.end()
    waiting.delete(this)
  }

  /** Somebody else has signed in on this connection, or nobody is any more. */
  renew() {
    this.isOutdated = true
    this.wait()
  }

  /** Sends what has changed since the last time. */
  catchUp() {
    if (!waiting.delete(this) || !(this.isOutdated || this.reader.isOutdated)) return
    this.isOutdated = false
    try {
      watched(this.publication.name, () => this.deliver(this.run()))
    } catch (error) {
      // Who has lost the right to look sees the documents leave; they return with the right.
      if (error instanceof Refused) this.deliver({})
      else console.error('A publication failed:', error)
    }
  }

  private continue({ sent, counts }: Subscription) {
    this.sent = { ...sent }
    this.counts = counts
    this.receiver.send({ type: 'continued', subscription: this.id })
  }

  private wait() {
    waiting.add(this)
    if (!isTelling) setImmediate(tellNews)
    isTelling = true
  }

  private run() {
    return this.reader.run(this.publication.run)
  }

  private deliver(found: Found) {
    for (const collection of this.publication.collections) {
      const documents = unique(found[collection] ?? [])
      const changed = difference(this.sent[collection] ?? [], documents)
      this.sent[collection] = documents
      if (changed) this.receiver.sendPieces(newsOf(this.id, collection, changed))
    }
    const { counts = {} } = found
    if (isDeepStrictEqual(counts, this.counts)) return
    this.counts = counts
    this.receiver.send({ type: 'counts', subscription: this.id, counts })
  }
}
