/**
 * The running subscriptions. Each `Delivery` puts the documents that the server sends into the cache of the page
 * (`src/collections/cache.ts`), and knows their ids and order. Components that subscribe to the same publication with
 * the same arguments share one `Delivery`. `subscribe.ts` gets it from `shareSubscription`.
 */
import { shallowReactive } from 'vue'
import { decode, encode } from '@/both/codec'
import type { CollectionName } from '@/both/collectionNames'
import { batch, deliver, share, endSubscription } from '@/collections/cache'
import type { Difference, Receiver } from './adapter'
import type { Refused } from './errors'
import { server } from './server'

type Ids = Partial<Record<CollectionName, readonly string[]>>

/** In ms. A subscription continues for so long after its last use, because the next screen often wants the same one. */
const LINGER = 5000
const running = new Map<string, Delivery>()
let lastHolder = 0

class Delivery implements Receiver {
  /** The state that components see. After a reconnection, the old ids stay until the new list is complete. */
  readonly shown = shallowReactive<{
    ready: boolean
    error?: Refused
    ids: Ids
    counts: Record<string, number>
  }>({ ready: false, ids: {}, counts: {} })
  /** Identifies this subscription in the cache. */
  private readonly holder = ++lastHolder
  private complete = false
  private ids: Ids = {}
  /** The ids from before a reconnection. Documents that are not sent again are removed at `ready`. */
  private old: Ids = {}
  /** The number of components that use the subscription. */
  private users = 0
  private end = () => {}

  constructor(
    private readonly wanted: string,
    private before?: Delivery,
  ) {
    before?.use()
    this.start()
  }

  start() {
    const [name, ...args] = decode(this.wanted) as [string, ...unknown[]]
    this.shown.error = undefined
    this.end = server.subscribe(name, args, this, this.before)
  }

  /** Subscribes again if the server has refused the subscription, because the user may have the permission by now. */
  retry() {
    if (this.shown.error) this.start()
  }

  use() {
    this.users++
  }

  leave() {
    this.users--
    setTimeout(() => {
      if (this.users || running.get(this.wanted) !== this) return
      running.delete(this.wanted)
      this.end()
      this.leaveBefore()
      endSubscription(this.holder)
    }, LINGER)
  }

  restarted() {
    for (const [collection, ids] of this.eachIn(this.ids)) {
      this.old[collection] = [...(this.old[collection] ?? []), ...ids]
    }
    this.ids = {}
    this.complete = false
  }

  continued() {
    const { holder, ids, shown } = this.before!
    batch(() => {
      for (const [collection, held] of this.eachIn(ids)) share(collection, held, holder, this.holder)
    })
    this.ids = ids
    this.shown.counts = shown.counts
  }

  changed({ collection, put, removed, order }: Difference) {
    batch(() => {
      deliver(this.holder, collection, put, removed)
      if (order) this.reorder(collection, order)
    })
  }

  counted(counts: Record<string, number>) {
    this.shown.counts = counts
  }

  ready() {
    batch(() => {
      for (const [collection, ids] of this.eachIn(this.old)) {
        const current = new Set(this.ids[collection])
        const gone = new Set(ids.filter(id => !current.has(id)))
        if (gone.size) deliver(this.holder, collection, [], [...gone])
      }
    })
    this.old = {}
    this.complete = true
    this.leaveBefore()
    this.shown.ids = this.ids
    this.shown.ready = true
  }

  ended(error: Refused) {
    endSubscription(this.holder)
    this.leaveBefore()
    this.ids = this.old = {}
    Object.assign(this.shown, { ready: false, error, ids: {}, counts: {} })
  }

  private leaveBefore() {
    this.before?.leave()
    this.before = undefined
  }

  private reorder(collection: CollectionName, { from, remove, insert }: NonNullable<Difference['order']>) {
    const ids = this.ids[collection] ?? []
    this.ids = { ...this.ids, [collection]: [...ids.slice(0, from), ...insert, ...ids.slice(from + remove)] }
    if (this.complete) this.shown.ids = this.ids
  }

  private eachIn(ids: Ids) {
    return Object.entries(ids) as [CollectionName, readonly string[]][]
  }
}

/** Returns the publication and its arguments as text. Subscriptions with the same text are shared. */
export const subscriptionKey = (name: string, args: readonly unknown[]) => encode([name, ...args])

/** The use of a running subscription by one component. `wish` is its `subscriptionKey`. */
export interface Hold {
  readonly wish: string
  readonly shown: Delivery['shown']
  release(): void
}

/** Uses the running subscription with this key, or starts it. The server need not send documents that `before` has. */
export const shareSubscription = (wish: string, before?: Hold): Hold => {
  const delivery = running.get(wish) ?? new Delivery(wish, before && running.get(before.wish))
  running.set(wish, delivery)
  delivery.retry()
  delivery.use()
  return { wish, shown: delivery.shown, release: () => delivery.leave() }
}

/** Repeats the subscriptions that the server has refused. Called after a sign-in and on every new connection. */
export const retryRefused = () => {
  for (const delivery of running.values()) delivery.retry()
}
