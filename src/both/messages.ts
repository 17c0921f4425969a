import type { CollectionName } from './collectionNames'
import type { Permission } from './permissions'
import type { News, Seen } from './seen'

/** The error of a refused call. The page chooses its text by `code`, and `reason` is a text for users. */
export interface Refusal {
  code: string
  reason: string
  /** The number of seconds after which the call can be retried. */
  wait?: number
  /** The missing permission, which the team's owner can grant. */
  lacks?: Permission
  /** Changes that the user has not seen yet. The call can be repeated after the user has confirmed it. */
  news?: News
  /** The field that was too long, and its maximum length. */
  tooLong?: { field?: string; most?: number }
  /** The positions of selected people who are gone, in a list of `of` people. Ids could reveal clients of others. */
  gone?: { places: number[]; of: number }
}

/** The error that the server throws to refuse a call, and that the page throws when it receives the refusal. */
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
   * Sent again with the same `id` until there is a response. The server runs it once. Calls from an outbox may be
   * repeated after weeks. `seen` describes the documents in the arguments as the user saw them.
   */
  | { type: 'call'; id: string; name: string; args: unknown[]; fromOutbox?: boolean; seen?: readonly Seen[] }
  /** `after` is the id of a running subscription. The server then sends only the differences from its documents. */
  | { type: 'subscribe'; id: number; name: string; args: unknown[]; after?: number }
  | { type: 'unsubscribe'; id: number }
  | { type: 'ping' }

export type ServerMessage =
  | { type: 'answered'; id: string; result?: unknown }
  | { type: 'refused'; id: string; error: Refusal }
  /**
   * Changes to the documents of a subscription in one collection: added or replaced documents, removed ids, and the
   * part of the list of ids whose order has changed.
   */
  | {
      type: 'documents'
      subscription: number
      collection: CollectionName
      put: { _id: string }[]
      removed: string[]
      order?: { from: number; remove: number; insert: string[] }
    }
  /** The subscription now has the documents of the one named in `after`. Only differences follow. */
  | { type: 'continued'; subscription: number }
  | { type: 'counts'; subscription: number; counts: Record<string, number> }
  /** All current documents of the subscription have been sent. */
  | { type: 'ready'; subscription: number }
  /** The server has refused or ended the subscription. */
  | { type: 'ended'; subscription: number; error: Refusal }
  | { type: 'pong' }
