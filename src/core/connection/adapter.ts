import type { Ref } from 'vue'
import type { CollectionName, FileCollectionName } from '@/both/collectionNames'
import type { FileDocument, SentMeta } from '@/both/contract/core'
import type { Seen } from '@/both/seen'
import type { SignedIn } from '../session/storedSignIn'
import type { Refused } from './errors'

/** `connecting` is only the state before the first attempt has succeeded or failed. */
export type ConnectionState = 'connecting' | 'online' | 'offline'

/** What has changed in the documents of one subscription, in one collection. */
export interface Difference {
  collection: CollectionName
  put: { _id: string }[]
  removed: string[]
  /** Changes the list of ids: at the index `from`, `remove` ids are replaced by `insert`. */
  order?: { from: number; remove: number; insert: string[] }
}

/** Gets the messages of one subscription. */
export interface Receiver {
  /** The server sends all documents again, until `ready`. */
  restarted(): void
  /** The subscription has the same documents as `before` (see `subscribe`). Only differences follow. */
  continued(): void
  changed(difference: Difference): void
  counted(counts: Record<string, number>): void
  ready(): void
  ended(error: Refused): void
}

export interface CallOptions {
  /** Whether the call may be sent again weeks later. The server then keeps its answer longer. */
  fromOutbox?: boolean
  /** What the user has seen of the documents that the arguments name. See `onShow.ts`. */
  seen?: readonly Seen[]
  /** Cancels the call. If the server has already received it, the server still runs it. */
  signal?: AbortSignal
}

export interface UploadRequest {
  /** The id of the stored file, 32 hexadecimal digits. With an id, an interrupted upload continues where it stopped. */
  id?: string
  collection: FileCollectionName
  file: Blob
  name: string
  meta: SentMeta
  /** One of the two allows the upload: the token of a sign-in, or the id of an invitation that was not used yet. */
  token?: string
  invitation?: string
  progressed?: (share: number) => void
  signal?: AbortSignal
}

/**
 * The interface between the page and its server. A call runs once or not at all, even if it has to be sent several
 * times. It rejects with `Refused` or `Offline`. It resolves after the documents that it has changed have arrived.
 */
export interface ServerAdapter {
  readonly state: Readonly<Ref<ConnectionState>>
  /** Connects, and reconnects by itself. `greet` runs on every new connection, and its messages are sent first. */
  connect(greet: () => void): void
  /** Connects at once if there is no connection. Otherwise checks whether the connection still works. */
  reconnect(): void
  /** `id` recognises a repeated call. The ids of documents that a shared method creates are derived from it, too. */
  call(name: string, args: unknown[], id: string, options?: CallOptions): Promise<unknown>
  /**
   * Follows a publication, also after reconnections, until the returned function is called. The server need not send
   * documents that the receiver `before` already has.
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
   * Sets a cookie that lets the browser load the files which this user may see. Without a token, deletes the cookie.
   */
  rememberReader(token?: string): Promise<void>
}
