/**
 * The running subscriptions. Each `RunningSubscription` puts the documents that the server sends into the cache of the
 * page (`src/collections/cache.ts`), and knows their ids and order. Components that subscribe to the same publication
 * with the same arguments share one `RunningSubscription`. Used by `subscribe.ts`.
 */
import { shallowReactive } from 'vue'
import { decode, encode } from '@/both/codec'
import type { CollectionName } from '@/both/collectionNames'
import { batch, deliver, share, endSubscription } from '@/collections/cache'
import type { Difference, Receiver } from './adapter'
import type { Refused } from './errors'
import { server } from './server'

type Ids = Partial<Record<CollectionName, readonly string[]>>

/** In ms. An unused subscription ends only after this time, because the next screen often needs the same documents. */
const UNUSED_LIFETIME = 5000
const running = new Map<string, RunningSubscription>()
let lastCacheId = 0

class RunningSubscription implements Receiver {
  /**
   * The state that components see. After a reconnection, `ids` stays unchanged until all documents have arrived again.
   */
  readonly state = shallowReactive<{
    ready: boolean
    error?: Refused
    ids: Ids
    counts: Record<string, number>
  }>({ ready: false, ids: {}, counts: {} })
  /** Identifies this subscription in the cache. */
  private readonly cacheId = ++lastCacheId
  private complete = false
  private ids: Ids = {}
  /** The ids that were sent before a reconnection. `ready` removes the documents that the server has not sent again. */
  private old: Ids = {}
  /** The number of components that use the subscription. */
  private userCount = 0
  private end = () => {}

  constructor(
    private readonly key: string,
    private previous?: RunningSubscription,
  ) {
    previous?.use()
    this.start()
  }

  start() {
    const [name, ...args] = decode(this.key) as [string, ...unknown[]]
    this.state.error = undefined
    this.end = server.subscribe(name, args, this, this.previous)
  }

  /** Subscribes again if the server has refused the subscription, because the user may have the permission now. */
  retry() {
    if (this.state.error) this.start()
  }

  use() {
    this.userCount++
  }

  release() {
    this.userCount--
    setTimeout(() => {
      if (this.userCount || running.get(this.key) !== this) return
      running.delete(this.key)
      this.end()
      this.releasePrevious()
      endSubscription(this.cacheId)
    }, UNUSED_LIFETIME)
  }

  restarted() {
    for (const [collection, ids] of this.eachIn(this.ids)) {
      this.old[collection] = [...(this.old[collection] ?? []), ...ids]
    }
    this.ids = {}
    this.complete = false
  }

  continued() {
    const { cacheId, ids, state } = this.previous!
    batch(() => {
      for (const [collection, held] of this.eachIn(ids)) share(collection, held, cacheId, this.cacheId)
    })
    this.ids = ids
    this.state.counts = state.counts
  }

  changed({ collection, put, removed, order }: Difference) {
    batch(() => {
      deliver(this.cacheId, collection, put, removed)
      if (order) this.reorder(collection, order)
    })
  }

  counted(counts: Record<string, number>) {
    this.state.counts = counts
  }

  ready() {
    batch(() => {
      for (const [collection, ids] of this.eachIn(this.old)) {
        const current = new Set(this.ids[collection])
        const gone = new Set(ids.filter(id => !current.has(id)))
        if (gone.size) deliver(this.cacheId, collection, [], [...gone])
      }
    })
    this.old = {}
    this.complete = true
    this.releasePrevious()
    this.state.ids = this.ids
    this.state.ready = true
  }

  ended(error: Refused) {
    endSubscription(this.cacheId)
    this.releasePrevious()
    this.ids = this.old = {}
    Object.assign(this.state, { ready: false, error, ids: {}, counts: {} })
  }

  private releasePrevious() {
    this.previous?.release()
    this.previous = undefined
  }

  private reorder(collection: CollectionName, { from, remove, insert }: NonNullable<Difference['order']>) {
    const ids = this.ids[collection] ?? []
    this.ids = { ...this.ids, [collection]: [...ids.slice(0, from), ...insert, ...ids.slice(from + remove)] }
    if (this.complete) this.state.ids = this.ids
  }

  private eachIn(ids: Ids) {
    return Object.entries(ids) as [CollectionName, readonly string[]][]
  }
}

/** Returns the publication and its arguments as text. Subscriptions with the same text are shared. */
export const subscriptionKey = (name: string, args: readonly unknown[]) => encode([name, ...args])

/** The use of a running subscription by one component. `key` is the `subscriptionKey` of the subscription. */
export interface SubscriptionUse {
  readonly key: string
  readonly state: RunningSubscription['state']
  release(): void
}

/**
 * Uses the running subscription with this key, or starts a new subscription. If the new subscription replaces
 * `previous`, the server only sends the differences from the documents of `previous`.
 */
export const shareSubscription = (key: string, previous?: SubscriptionUse): SubscriptionUse => {
  const subscription = running.get(key) ?? new RunningSubscription(key, previous && running.get(previous.key))
  running.set(key, subscription)
  subscription.retry()
  subscription.use()
  return { key, state: subscription.state, release: () => subscription.release() }
}

/** Repeats the subscriptions that the server has refused. Called after a sign-in and on every new connection. */
export const retryRefused = () => {
  for (const subscription of running.values()) subscription.retry()
}
