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

export const ANSWER = '$answer'

export interface WaitingFile {
  readonly id: string
  readonly collection: FileCollectionName
  readonly name: string
  readonly meta: SentMeta
}

/** To the form that it came from: the account's session key for what is typed there, and what was, without its files. */
export interface WayBack {
  readonly key: string
  readonly draft?: { readonly values: object }
  /** How people know the form. */
  readonly name?: string
  /** From before there were drafts. */
  readonly values?: object
}

/** Something that was sent, and that the server does not have yet. */
export interface Waiting {
  readonly id: string
  /** Where it will stand. What goes to one place arrives there in its order. */
  readonly place: string
  /** Names it where its place is not at hand. */
  readonly title?: string
  /** The name of the person or the group that it is for. */
  readonly to?: string
  /** Tells it from others that wait there. */
  readonly summary?: string
  /** The id of the entry that it belongs to: it leaves after that, and is taken back with it. */
  readonly follows?: string
  /** What has to be there first: its answer stands in `call` where that says `ANSWER`. */
  readonly before?: Call
  readonly call: Call
  readonly files: readonly WaitingFile[]
  readonly sentAt: Date
  /** Names of the account's session keys that hold the same until it has arrived. */
  readonly holds: readonly string[]
  /** Into which it goes back when it is taken back. */
  readonly returnsTo?: WayBack
  /** The key that counts the person's changes to what is held meanwhile, and how many there were. */
  readonly edits?: { readonly countedBy: string; readonly count: unknown }
  /** Why the server does not take it. It stays until somebody tries again or takes it back. */
  readonly refusal?: Refused
  /** How much of its files has arrived, from 0 to 1. */
  readonly progress: number
  /** The content of a file, for whoever shows it meanwhile. */
  contentOf(file: WaitingFile): Promise<Blob>
  tryNow(): void
  takeBack(): void
}

/** All that waits on this device for whoever is signed in, oldest first. */
export const waiting = shallowReactive<Waiting[]>([])
export const waitingAt = (place: string) => waiting.filter(item => item.place === place)

/** Whether what it belongs to waits as well. */
export const followsWaiting = ({ follows }: Pick<Waiting, 'follows'>) =>
  !!follows && waiting.some(({ id }) => id === follows)

/** Tells the next start of the page that the outbox has something to do. */
export const hasWaiting = sessionKey<true>('outbox-has-waiting', { keep: 'account' })

/** What was left when the page was closed leaves now, wherever one is. */
export const followOutbox = () =>
  watch(
    () => !!accounts.userId.value && !!hasWaiting.value,
    isNeeded => isNeeded && void import('.').catch(console.error),
    { immediate: true },
  )
