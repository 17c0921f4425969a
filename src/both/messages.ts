import type { CollectionName } from './collectionNames'
import type { Permission } from './permissions'
import type { News, Seen } from './seen'

/** What a refused call tells: `code` for the page to choose its words by, `reason` for people to read. */
export interface Refusal {
  code: string
  reason: string
  /** In seconds, when it can be tried again after a while. */
  wait?: number
  /** What the team's owner would have to allow. */
  lacks?: Permission
  /** What the caller could not know yet: who still wants it calls again, having seen this. */
  news?: News
  /** What was too long, and how much of it there may be, where that has a limit of its own. */
  tooLong?: { field?: string; most?: number }
  /** Who of those picked by name can't be any more, by their places among so many: no answer names others' clients. */
  gone?: { places: number[]; of: number }
}

/** A no, as it is thrown on both sides. */
export class Refused extends Error {
  constructor(
    readonly code: string,
    readonly reason: string,
    readonly more: Omit<Refusal, 'code' | 'reason'> = {},
  ) {
    super(reason)
  }
}

export type ClientMessage =
  /**
   * Sent again under the same `id` until it is answered; the server runs it once. From an outbox it may come again
   * after weeks. `seen` tells how the documents were on show that the arguments name.
   */
  | { type: 'call'; id: string; name: string; args: unknown[]; fromOutbox?: boolean; seen?: readonly Seen[] }
  /** `after` names a running subscription, from whose documents the new one goes on. */
  | { type: 'subscribe'; id: number; name: string; args: unknown[]; after?: number }
  | { type: 'unsubscribe'; id: number }
  | { type: 'ping' }

export type ServerMessage =
  | { type: 'answered'; id: string; result?: unknown }
  | { type: 'refused'; id: string; error: Refusal }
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
  /** From here on, the subscription holds what the one before it holds, and hears of the differences alone. */
  | { type: 'continued'; subscription: number }
  | { type: 'counts'; subscription: number; counts: Record<string, number> }
  /** Everything the subscription has to deliver for now has been sent. */
  | { type: 'ready'; subscription: number }
  /** The subscription was refused, or ended by the server. */
  | { type: 'ended'; subscription: number; error: Refusal }
  | { type: 'pong' }
