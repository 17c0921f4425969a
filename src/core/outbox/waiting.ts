/**
 * The entries of the outbox that the server does not have yet, for screens that show them. Every page loads this file.
 * The rest of the outbox is only loaded when there is something to send.
 */
import type { SentMeta } from '@/both/contract/core'
import { shallowReactive, watch } from 'vue'
import type { FileCollectionName } from '@/both/collectionNames'
import type { MethodArgs, MethodName } from '@/both/contract'
import { accounts } from '../connection/accounts'
import type { Refused } from '../connection/errors'
import { sessionKey } from '../session'

export type Call = {
  [N in MethodName]: { readonly name: N; readonly args: Readonly<MethodArgs<N>> }
}[MethodName]

/** A placeholder in the arguments of `call`. It is replaced by the answer to the call in `before`. */
export const ANSWER = '$answer'

export interface WaitingFile {
  readonly id: string
  readonly collection: FileCollectionName
  readonly name: string
  readonly meta: SentMeta
}

/**
 * The form from which an entry was sent. `key` is the name of the `sessionKey` for its draft. `draft` contains the
 * typed values, without their files.
 */
export interface WayBack {
  readonly key: string
  readonly draft?: { readonly values: object }
  /** The name of the form, as users know it. */
  readonly name?: string
  /** Entries that an older version of the application has stored have `values` instead of `draft`. */
  readonly values?: object
}

/** An entry of the outbox that the server does not have yet. */
export interface Waiting {
  readonly id: string
  /**
   * Where the result will appear, such as `activities <client's id>`. Entries with the same `place` are sent in order.
   */
  readonly place: string
  /** The title of the entry in messages and lists, such as the name of a workout. */
  readonly title?: string
  /** The name of the person or group that receives the entry. */
  readonly to?: string
  /** A short text that distinguishes the entry from other entries with the same `place`. */
  readonly summary?: string
  /** The id of another entry that must be sent first. If the user cancels that entry, this entry is canceled, too. */
  readonly follows?: string
  /** A call that must be made first. Its answer replaces `ANSWER` in the arguments of `call`. */
  readonly before?: Call
  readonly call: Call
  readonly files: readonly WaitingFile[]
  readonly sentAt: Date
  /**
   * The names of stored values (`sessionKey`) that also contain the data of the entry. These values are cleared once
   * the server has the entry.
   */
  readonly holds: readonly string[]
  /** The form to which the data returns if the user cancels the entry. */
  readonly returnsTo?: WayBack
  /**
   * `countedBy` is the name of a `sessionKey` that counts the user's changes to the data in `holds`. `count` is its
   * value at the time of `send`.
   */
  readonly edits?: { readonly countedBy: string; readonly count: unknown }
  /** Why the server has refused the entry. A refused entry stays until the user tries again or cancels it. */
  readonly refusal?: Refused
  /** The part of the files that was uploaded, from 0 to 1. */
  readonly progress: number
  /** Returns the content of a file, so that screens can show it before it is uploaded. */
  contentOf(file: WaitingFile): Promise<Blob>
  tryNow(): void
  /**
   * Cancels the entry, which removes it from the outbox. Its data returns to the form in `returnsTo`, if there is one.
   */
  takeBack(): void
}

/** All waiting entries of the signed-in user, the oldest first. */
export const waiting = shallowReactive<Waiting[]>([])
export const waitingAt = (place: string) => waiting.filter(item => item.place === place)

/** Whether another entry, which must be sent first (`follows`), is still waiting. */
export const followsWaiting = ({ follows }: Pick<Waiting, 'follows'>) =>
  !!follows && waiting.some(({ id }) => id === follows)

/** Whether the outbox has entries. Stored, so that the next page load sends them. */
export const hasWaiting = sessionKey<true>('outbox-has-waiting', { keep: 'account' })

/** If there are waiting entries, loads the rest of the outbox, which sends them. */
export const followOutbox = () =>
  watch(
    () => !!accounts.userId.value && !!hasWaiting.value,
    isNeeded => isNeeded && void import('.').catch(console.error),
    { immediate: true },
  )
