import type { CollectionName } from './collectionNames'

/** What a refused call tells: `code` for the page to choose its words by, `reason` for people to read. */
export interface Refusal {
  code: string
  reason: string
}

export type ClientMessage =
  /** `seed` makes the ids that a shared method body gives out the same on both sides. */
  | { type: 'call'; id: number; name: string; args: unknown[]; seed?: string }
  | { type: 'subscribe'; id: number; name: string; args: unknown[] }
  | { type: 'unsubscribe'; id: number }
  | { type: 'ping' }

export type ServerMessage =
  | { type: 'answered'; id: number; result?: unknown }
  | { type: 'refused'; id: number; error: Refusal }
  /**
   * A difference in what one subscription delivers into one collection: whole documents put in or replaced,
   * ids taken out, and the order as one replaced stretch of the list of ids.
   */
  | {
      type: 'documents'
      subscription: number
      collection: CollectionName
      put: { _id: string }[]
      removed: string[]
      order?: { from: number; remove: number; insert: string[] }
    }
  | { type: 'counts'; subscription: number; counts: Record<string, number> }
  /** Everything the subscription has to deliver for now has been sent. */
  | { type: 'ready'; subscription: number }
  /** The subscription was refused, or ended by the server. */
  | { type: 'ended'; subscription: number; error: Refusal }
  | { type: 'pong' }
