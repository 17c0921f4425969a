import { shallowRef, triggerRef, type ShallowRef } from 'vue'
import type { CollectionName } from '@/both/collectionNames'
import { isEqual, type FindOptions, type Selector } from '@/both/selector'
import type { ReadTable } from '@/both/tables'
import { freeze } from './frozen'
import { LiveQuery, type Source, type Stored } from './liveQuery'
import { merge } from './merge'

/** What one subscription has delivered of one document. */
interface Share {
  holder: number
  document: Stored
}

interface Single {
  signal: ShallowRef
  wasRead: boolean
}

const NO_OPTIONS: FindOptions = {}

/**
 * The documents of one collection that the page holds. Subscriptions put them in and take them out; a document
 * stays as long as one of them holds it, with the union of their fields.
 */
export class CachedTable<D extends Stored> implements ReadTable<D>, Source {
  private readonly shares = new Map<string, Share[]>()
  private readonly predicted = new Map<number, Map<string, Stored | undefined>>()
  /** What screens see. */
  private readonly documents = new Map<string, Stored>()
  private readonly arrivals = new Map<string, number>()
  private arrived = 0
  private readonly queries = new Map<string, LiveQuery>()
  private readonly singles = new Map<string, Single>()

  constructor(
    readonly collection: CollectionName,
    private readonly changed: (woken: { notify(): void }) => void,
    private readonly read: () => void,
  ) {}

  all = () => this.documents.values()
  get = (id: string) => this.documents.get(id)
  arrivalOf = (id: string) => this.arrivals.get(id) ?? Infinity

  find(selector: Selector | string = {}, options: FindOptions = NO_OPTIONS): readonly D[] {
    const wanted = typeof selector === 'string' ? { _id: selector } : selector
    const key = keyOf(wanted) + keyOf(options)
    let query = this.queries.get(key)
    if (!query) {
      query = new LiveQuery(this, wanted, options)
      this.queries.set(key, query)
    }
    this.read()
    return query.read() as readonly D[]
  }

  findOne(selector: Selector | string = {}, options: FindOptions = NO_OPTIONS): D | undefined {
    const id = typeof selector === 'string' ? selector : idOf(selector)
    if (id !== undefined && options === NO_OPTIONS) return this.single(id)
    return this.find(selector, { ...options, limit: 1 })[0]
  }

  count(selector?: Selector) {
    return this.find(selector).length
  }

  put(holder: number, document: Stored) {
    const shares = this.shares.get(document._id)?.filter(share => share.holder !== holder) ?? []
    this.shares.set(document._id, [...shares, { holder, document: freeze(document) }])
    this.show(document._id)
  }

  take(holder: number, id: string) {
    const shares = this.shares.get(id)
    if (!shares?.some(share => share.holder === holder)) return
    const others = shares.filter(share => share.holder !== holder)
    if (others.length) this.shares.set(id, others)
    else this.shares.delete(id)
    this.show(id)
  }

  idsOf(holder: number) {
    return [...this.shares].flatMap(([id, shares]) =>
      shares.some(share => share.holder === holder) ? id : [],
    )
  }

  /** `undefined` predicts that the document is gone. */
  predict(layer: number, id: string, document: Stored | undefined) {
    const documents = this.predicted.get(layer) ?? new Map<string, Stored | undefined>()
    this.predicted.set(layer, documents.set(id, freeze(document)))
    this.show(id)
  }

  endPrediction(layer: number) {
    const ids = this.predicted.get(layer)?.keys() ?? []
    this.predicted.delete(layer)
    for (const id of ids) this.show(id)
  }

  /** Lets go of what nobody has read since the last time; true while there is something left to look after. */
  lookRound() {
    for (const [key, query] of this.queries) {
      if (query.wasRead) query.wasRead = false
      else if (query.isAwake) query.sleep()
      else this.queries.delete(key)
    }
    for (const [id, single] of this.singles) {
      if (single.wasRead) single.wasRead = false
      else {
        this.singles.delete(id)
        triggerRef(single.signal)
      }
    }
    return this.queries.size + this.singles.size > 0
  }

  private single(id: string) {
    let single = this.singles.get(id)
    if (!single) {
      single = { signal: shallowRef(), wasRead: true }
      this.singles.set(id, single)
    }
    single.wasRead = true
    void single.signal.value
    this.read()
    return this.documents.get(id) as D | undefined
  }

  private visible(id: string) {
    for (const documents of [...this.predicted.values()].reverse())
      if (documents.has(id)) return documents.get(id)
    const shares = this.shares.get(id)
    if (!shares || shares.length === 1) return shares?.[0]!.document
    return freeze(shares.map(share => share.document).reduce(merge))
  }

  private show(id: string) {
    const [before, after] = [this.documents.get(id), this.visible(id)]
    if (before === after || (before && after && isEqual(before, after))) return
    if (after) this.documents.set(id, after)
    else this.documents.delete(id)
    if (!this.arrivals.has(id)) this.arrivals.set(id, ++this.arrived)
    for (const query of this.queries.values()) if (query.follow(before, after)) this.changed(query)
    if (!after) this.arrivals.delete(id)
    const single = this.singles.get(id)
    if (single) this.changed({ notify: () => triggerRef(single.signal) })
  }
}

const keyOf = (value: object) => (Object.keys(value).length ? JSON.stringify(value, plain) : '')

/** Patterns and absent values would be lost in the key. */
const plain = (_: string, value: unknown) => {
  if (value instanceof RegExp) return `/${value.source}/${value.flags}`
  return value === undefined ? null : value
}

const idOf = (selector: Selector) => {
  const keys = Object.keys(selector)
  return keys.length === 1 && keys[0] === '_id' && typeof selector._id === 'string' ? selector._id : undefined
}
