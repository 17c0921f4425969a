/**
 * One subscription of a page. The page first gets the documents of a publication, and then every change of these
 * documents. When a commit may have changed the result, the subscription waits in a queue, runs its publication again,
 * and sends only the difference.
 */
import { isDeepStrictEqual } from 'node:util'
import { encode } from '@/both/codec'
import type { CollectionName } from '@/both/collectionNames'
import type { ServerMessage } from '@/both/messages'
import { logLongWork } from '../work/longWork'
import { Reader } from '../store/liveQueries'
import { difference } from './difference'
import { Refused } from '../rights/refuse'

type Stored = { readonly _id: string }
type Result = { readonly counts?: Readonly<Record<string, number>> } & {
  readonly [Name in CollectionName]?: readonly Stored[]
}

interface Receiver {
  send: (message: ServerMessage) => void
  sendText: (message: string) => void
}

type ListChange = NonNullable<ReturnType<typeof difference>>
const encodedChanges = new WeakMap<ListChange, string>()
/**
 * Returns the encoded message with a change for one subscription. Many pages get the same change, so it is encoded once
 * for all of them: their messages differ only in the number of the subscription.
 */
const encodeChange = (subscription: number, collection: CollectionName, changed: ListChange) => {
  const rest = encodedChanges.get(changed) ?? encode({ collection, ...changed }).slice(1)
  encodedChanges.set(changed, rest)
  return `{"type":"documents","subscription":${subscription},${rest}`
}

/** Removes duplicates. Results that come directly from the store are frozen and contain none. */
const unique = (documents: readonly Stored[]) =>
  Object.isFrozen(documents)
    ? documents
    : [...new Map(documents.map(document => [document._id, document])).values()]

/** In ms. After this time, the server handles other requests before it sends more changes. */
const LONGEST_TURN = 5
/** The queue: subscriptions whose result may have changed. */
const waiting = new Set<Subscription>()
let isSending = false

/**
 * Sends new results to the subscriptions in `waiting`. Runs in short turns, so that the server can handle calls in
 * between.
 */
const sendChanges = () => {
  const end = performance.now() + LONGEST_TURN
  for (const subscription of waiting) {
    subscription.sendUpdate()
    if (performance.now() > end) break
  }
  isSending = waiting.size > 0
  if (isSending) setImmediate(sendChanges)
}

/** The subscription of one page to one publication, with the documents that the page has received. */
export class Subscription {
  private readonly reader = new Reader(() => this.enqueue())
  private isOutdated = false
  private sent: Partial<Record<CollectionName, readonly Stored[]>> = {}
  private counts: Readonly<Record<string, number>> = {}

  constructor(
    private readonly id: number,
    private readonly publication: { name: string; collections: readonly CollectionName[]; run: () => Result },
    private readonly receiver: Receiver,
  ) {}

  /**
   * Sends the documents. If this subscription replaces the running subscription `before`, only the difference is sent.
   */
  start(before?: Subscription) {
    try {
      logLongWork(this.publication.name, () => {
        const result = this.run()
        if (before) this.continue(before)
        this.deliver(result)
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

  /**
   * Runs the publication again soon. Call this after a sign-in or sign-out on this connection, because another user may
   * get other documents.
   */
  renew() {
    this.isOutdated = true
    this.enqueue()
  }

  /** Runs the publication again if its result may have changed, and sends the difference. */
  sendUpdate() {
    if (!waiting.delete(this) || !(this.isOutdated || this.reader.isOutdated)) return
    this.isOutdated = false
    try {
      logLongWork(this.publication.name, () => this.deliver(this.run()))
    } catch (error) {
      // The user may no longer read these documents, so they disappear from the page.
      if (error instanceof Refused) this.deliver({})
      else console.error('A publication failed:', error)
    }
  }

  private continue({ sent, counts }: Subscription) {
    this.sent = { ...sent }
    this.counts = counts
    this.receiver.send({ type: 'continued', subscription: this.id })
  }

  private enqueue() {
    waiting.add(this)
    if (!isSending) setImmediate(sendChanges)
    isSending = true
  }

  private run() {
    return this.reader.run(this.publication.run)
  }

  private deliver(result: Result) {
    for (const collection of this.publication.collections) {
      const documents = unique(result[collection] ?? [])
      const changed = difference(this.sent[collection] ?? [], documents)
      this.sent[collection] = documents
      if (changed) this.receiver.sendText(encodeChange(this.id, collection, changed))
    }
    const { counts = {} } = result
    if (isDeepStrictEqual(counts, this.counts)) return
    this.counts = counts
    this.receiver.send({ type: 'counts', subscription: this.id, counts })
  }
}
