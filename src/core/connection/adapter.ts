import type { Ref } from 'vue'
import type { CollectionName, FileCollectionName } from '@/both/collectionNames'
import type { FileDocument, SentMeta } from '@/both/contract/core'
import type { Seen } from '@/both/seen'
import type { SignedIn } from '../session/storedSignIn'
import type { Refused } from './errors'

/** `connecting` only until the first attempt has succeeded or failed. */
export type ConnectionState = 'connecting' | 'online' | 'offline'

/** A change of what one subscription delivers into one collection. */
export interface Difference {
  collection: CollectionName
  put: { _id: string }[]
  removed: string[]
  /** One replaced stretch of the list of ids. */
  order?: { from: number; remove: number; insert: string[] }
}

export interface Receiver {
  /** Everything will be sent again from the beginning, up to `ready`. */
  restarted(): void
  /** Begins with what the receiver before this one holds: only the differences follow. */
  continued(): void
  changed(difference: Difference): void
  counted(counts: Record<string, number>): void
  ready(): void
  ended(error: Refused): void
}

export interface CallOptions {
  /** It may be sent again after weeks. */
  fromOutbox?: boolean
  /** How the documents were on show that the arguments name. */
  seen?: readonly Seen[]
  /** Takes the call back, unless the server has it already. */
  signal?: AbortSignal
}

export interface UploadRequest {
  /** For the stored file, 32 hexadecimal digits: what has arrived under it before is not sent again. */
  id?: string
  collection: FileCollectionName
  file: Blob
  name: string
  meta: SentMeta
  /** What allows the upload: a sign-in, or an invitation that nobody has used yet. */
  token?: string
  invitation?: string
  progressed?: (share: number) => void
  signal?: AbortSignal
}

/**
 * All that the page knows of its server. A call is carried out once or not at all, also when it has to be sent
 * again; it rejects with `Refused` or `Offline`, and resolves after the differences that it caused have been
 * received.
 */
export interface ServerAdapter {
  readonly state: Readonly<Ref<ConnectionState>>
  /** `greet` runs on every new connection, and what it sends arrives first. */
  connect(greet: () => void): void
  /** Tries at once when there is no connection, and makes sure that an open one still lives. */
  reconnect(): void
  /** `id` also seeds the ids of the documents that a shared method makes. */
  call(name: string, args: unknown[], id: string, options?: CallOptions): Promise<unknown>
  /**
   * Follows a publication over all reconnections, until the function it gives is called. Where most is already at
   * hand, with the receiver `before` this one, the server may leave it out.
   */
  subscribe(name: string, args: unknown[], receiver: Receiver, before?: Receiver): () => void
  accounts: {
    signIn(email: string, password: string): Promise<SignedIn>
    resume(token: string): Promise<SignedIn>
    /** Ends this sign-in, whoever uses the connection now. */
    signOut(token: string): Promise<void>
  }
  upload(request: UploadRequest): Promise<FileDocument>
  /** Lets the browser show the files that may be seen with this sign-in, or without one none of these any more. */
  rememberReader(token?: string): Promise<void>
}
