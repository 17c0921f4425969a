import { freeze } from '@/both/frozen'
import type { Change, Source, Stored } from '@/both/query'
import { isEqual, type Selector } from '@/both/selector'
import { merge } from './merge'

/** A document with the fields that one subscription has delivered. `subscription` is the id of that subscription. */
interface Share {
  subscription: number
  document: Stored
}

/** Returns the ids of the wanted documents if the selector contains them. Other documents then need not be tested. */
const idsIn = ({ _id }: Selector) => {
  if (typeof _id === 'string') return [_id]
  const wanted = (_id as { $in?: string[] } | undefined)?.$in
  return wanted && [...new Set(wanted)]
}

/**
 * The documents of one collection. Several subscriptions can deliver the same document, each with other fields. The
 * document then has all these fields, and stays until no subscription includes it any more. While a call is running,
 * predicted documents replace the delivered documents.
 */
export class DocumentStore implements Source {
  /** The documents as screens see them. */
  readonly documents = new Map<string, Stored>()
  private readonly shares = new Map<string, Share[]>()
  private readonly predicted = new Map<number, Map<string, Stored | undefined>>()
  private readonly arrivals = new WeakMap<Stored, number>()
  private arrived = 0
  private readonly changed = new Map<string, Stored | undefined>()

  get size() {
    return this.documents.size
  }

  candidates(selector: Selector) {
    return idsIn(selector)?.flatMap(id => this.documents.get(id) ?? []) ?? [...this.documents.values()]
  }

  arrivalOf = (document: Stored) => this.arrivals.get(document)!

  put(subscription: number, document: Stored) {
    const shares = this.shares.get(document._id)?.filter(share => share.subscription !== subscription) ?? []
    this.shares.set(document._id, [...shares, { subscription, document: freeze(document) }])
    this.update(document._id)
  }

  share(id: string, from: number, to: number) {
    const share = this.shares.get(id)?.find(({ subscription }) => subscription === from)
    if (share) this.put(to, share.document)
  }

  remove(subscription: number, id: string) {
    const shares = this.shares.get(id)
    const others = shares?.filter(share => share.subscription !== subscription)
    if (!others || others.length === shares!.length) return
    if (others.length) this.shares.set(id, others)
    else this.shares.delete(id)
    this.update(id)
  }

  removeSubscription(subscription: number) {
    for (const id of [...this.shares.keys()]) this.remove(subscription, id)
  }

  /** Replaces a document until the prediction ends. `undefined` predicts that the document will be deleted. */
  predict(layer: number, id: string, document: Stored | undefined) {
    const documents = this.predicted.get(layer) ?? new Map<string, Stored | undefined>()
    this.predicted.set(layer, documents.set(id, freeze(document)))
    this.update(id)
  }

  endPrediction(layer: number) {
    const ids = this.predicted.get(layer)?.keys() ?? []
    this.predicted.delete(layer)
    for (const id of ids) this.update(id)
  }

  get hasChanged() {
    return this.changed.size > 0
  }

  /** Returns the changes since the last call of this method. */
  takeChanges(): Change[] {
    const changes = [...this.changed].map(([id, before]) => ({
      before,
      after: this.documents.get(id),
    }))
    this.changed.clear()
    return changes.filter(({ before, after }) => before !== after)
  }

  /**
   * Returns a document as screens see it: the newest prediction or, without a prediction, the fields that all
   * subscriptions have delivered.
   */
  private findVisible(id: string) {
    for (const documents of [...this.predicted.values()].reverse()) {
      if (documents.has(id)) return documents.get(id)
    }
    const shares = this.shares.get(id)
    if (!shares || shares.length === 1) return shares?.[0]!.document
    return freeze(shares.map(share => share.document).reduce(merge))
  }

  /** Updates `documents` after a change to a subscription or a prediction. */
  private update(id: string) {
    const [before, after] = [this.documents.get(id), this.findVisible(id)]
    if (before === after || (before && after && isEqual(before, after))) return
    if (!this.changed.has(id)) this.changed.set(id, before)
    if (!after) return void this.documents.delete(id)
    this.documents.set(id, after)
    if (this.arrivals.has(after)) return
    this.arrivals.set(after, before ? this.arrivalOf(before) : ++this.arrived)
  }
}
