/**
 * The interface between the page and its server (`ServerAdapter`). `server.ts` implements it with a WebSocket for calls
 * and subscriptions, and with HTTP for files. Only this folder uses it.
 */
import type { Ref } from 'vue'
import type { CollectionName, FileCollectionName } from '@/both/collectionNames'
import type { FileDocument, SentMeta } from '@/both/contract/core'
import type { Seen } from '@/both/seen'
import type { SignedIn } from '../session/storedSignIn'
import type { Refused } from './errors'

/** `connecting` is only the state before the first attempt has succeeded or failed. */
export type ConnectionState = 'connecting' | 'online' | 'offline'

/** Changes in one collection, for the documents of one subscription. */
export interface Difference {
  collection: CollectionName
  /** New or changed documents. */
  put: { _id: string }[]
  /** The ids of the removed documents. */
  removed: string[]
  /** Changes the list of ids like `splice`: removes `remove` ids at the index `from`, and inserts `insert` there. */
  order?: { from: number; remove: number; insert: string[] }
}

/** Gets the messages of one subscription. */
export interface Receiver {
  /**
   * Called when the subscription starts, and again after each reconnection. The server then sends all documents. After
   * the last document, `ready` is called.
   */
  restarted(): void
  /**
   * Called after `restarted` if this subscription replaces another subscription (see `before` in `subscribe`). The
   * server then only sends the differences between the documents of the two subscriptions.
   */
  continued(): void
  changed(difference: Difference): void
  counted(counts: Record<string, number>): void
  ready(): void
  ended(error: Refused): void
}

export interface CallOptions {
  /** Whether the call may be sent again weeks later. The server then keeps the answer longer. */
  fromOutbox?: boolean
  /**
   * What the user saw of the documents in the arguments. If others have changed these documents since, the server may
   * refuse the call (see `seenDocuments.ts`).
   */
  seen?: readonly Seen[]
  /** Cancels the call, unless the server has already received the call. */
  signal?: AbortSignal
}

export interface UploadRequest {
  /** The id of the stored file, 32 hexadecimal digits. With an id, an interrupted upload continues where it stopped. */
  id?: string
  collection: FileCollectionName
  file: Blob
  name: string
  meta: SentMeta
  /** An upload needs either the token of a sign-in, or the id of an unused invitation. */
  token?: string
  invitation?: string
  /** Called with the share of the file that was sent, from 0 to 1. */
  progressed?: (share: number) => void
  signal?: AbortSignal
}

/**
 * The server runs a call once or not at all, even if the page has to send the call several times. `call` resolves after
 * the changed documents have arrived, and rejects with `Refused` or `Offline`.
 */
export interface ServerAdapter {
  readonly state: Readonly<Ref<ConnectionState>>
  /**
   * Opens the connection, and opens it again whenever it is lost. `onConnected` runs on every new connection, before
   * subscriptions and calls are sent.
   */
  connect(onConnected: () => void): void
  /** Connects immediately if there is no connection. Otherwise checks whether the connection still works. */
  reconnect(): void
  /**
   * The server recognizes a repeated call by its `id`. Methods that page and server share (`src/both/methods`) also
   * derive the ids of new documents from this `id`, so that page and server create the same ids.
   */
  call(name: string, args: unknown[], id: string, options?: CallOptions): Promise<unknown>
  /**
   * Subscribes to a publication, also after reconnections, until the returned function is called. `before` is the
   * receiver of the subscription that this subscription replaces, if there is one. In this case, the server only sends
   * the differences.
   */
  subscribe(name: string, args: unknown[], receiver: Receiver, before?: Receiver): () => void
  accounts: {
    signIn(email: string, password: string): Promise<SignedIn>
    resume(token: string): Promise<SignedIn>
    /** Ends the sign-in with this token, even if another user is signed in on this connection. */
    signOut(token: string): Promise<void>
  }
  upload(request: UploadRequest): Promise<FileDocument>
  /**
   * Sets a cookie with which the browser can load the files that the user may see. Without a token, deletes the cookie.
   */
  setFileCookie(token?: string): Promise<void>
}
