/**
 * The messages between the page and the server. `src/core/connection` and `server/connection` send and receive them.
 */
import type { CollectionName } from './collectionNames'
import type { Permission } from './permissions'
import type { News, Seen } from './seen'

/**
 * The error of a refused call or subscription. The page shows its own text for `code`. If there is no such text, the
 * page shows `reason`, or asks the user to reload the page if `reason` is only the code.
 */
export interface Refusal {
  code: string
  reason: string
  /** The number of seconds after which the call can be retried. */
  wait?: number
  /** The missing permission, which the team's owner can grant. */
  lacks?: Permission
  /**
   * What has changed in a document since the user saw it. The page asks the user to confirm, and then repeats the call.
   */
  news?: News
  /** The field that was too long, and its maximum length. */
  tooLong?: { field?: string; most?: number }
  /**
   * The user has selected `of` people, and some of them can no longer be selected. `places` are their positions in the
   * list. Ids are not sent, because they could reveal clients whom the user may not see.
   */
  gone?: { places: number[]; of: number }
}

/** The error that the server throws to refuse a call, and that the page throws when it receives the refusal. */
export class Refused extends Error {
  constructor(
    readonly code: string,
    readonly reason = code,
    readonly more: Omit<Refusal, 'code' | 'reason'> = {},
  ) {
    super(reason)
  }
}

export type ClientMessage =
  /**
   * A call of a method. The page sends it again with the same `id` until there is a response, and the server runs it
   * only once. `fromOutbox`: the page has stored the call, and may send it again after weeks. `seen` describes the
   * documents in the arguments as the user saw them.
   */
  | { type: 'call'; id: string; name: string; args: unknown[]; fromOutbox?: boolean; seen?: readonly Seen[] }
  /**
   * Starts a subscription. `after` is the id of a running subscription that the new one replaces. The server then only
   * sends the differences between the documents of the two subscriptions.
   */
  | { type: 'subscribe'; id: number; name: string; args: unknown[]; after?: number }
  | { type: 'unsubscribe'; id: number }
  | { type: 'ping' }

export type ServerMessage =
  | { type: 'answered'; id: string; result?: unknown }
  | { type: 'refused'; id: string; error: Refusal }
  /**
   * Changes to the documents of a subscription in one collection: new and changed documents (`put`), the ids of removed
   * documents, and the part of the sorted list of ids that has changed (`order`).
   */
  | {
      type: 'documents'
      subscription: number
      collection: CollectionName
      put: { _id: string }[]
      removed: string[]
      order?: { from: number; remove: number; insert: string[] }
    }
  /**
   * The subscription starts with the documents of the subscription that was named in `after`. Only differences follow.
   */
  | { type: 'continued'; subscription: number }
  | { type: 'counts'; subscription: number; counts: Record<string, number> }
  /** All current documents of the subscription have been sent. */
  | { type: 'ready'; subscription: number }
  /** The server has refused or ended the subscription. */
  | { type: 'ended'; subscription: number; error: Refusal }
  | { type: 'pong' }
