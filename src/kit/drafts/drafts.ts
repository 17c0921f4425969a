/**
 * Stores drafts: unsaved input that survives a reload or a crash. `draftsOf` returns the drafts of one kind, such as
 * workouts. Its `open(place)` continues an unfinished draft or begins a new one: `place` identifies what the user edits.
 * The returned `OpenDraft` stores the input with `store`, and deletes the draft with `end` once the input is saved or
 * discarded.
 *
 * Two windows never write the same draft (see `claims.ts`). A draft contains the id of the call that sent it to the
 * server: if the response was lost but the server has processed the call, the draft is deleted instead of offered
 * again.
 *
 * `index.ts` explains which functions forms and editors use.
 */
import { isSame } from '@/both/edits'
import { randomId } from '@/both/ids'
import { callWithId, callQuietly, collectCallIds, inForeground, type call } from '@/core/connection'
import { loadedAccountId, storedNames, sessionKey } from '@/core/session'
import { claim, claimedNames, claimNew } from './claims'

/** Unsaved input. `place` identifies what the user edits, for example by the id of a workout. */
export interface Draft {
  readonly place: unknown
}
type StoredDraft<D> = D & {
  readonly changedAt?: Date
  /** The id of the last call that sent this draft to the server, whether or not a response arrived. */
  readonly sentAs?: string
}

/** A draft that is open in this window. */
export interface OpenDraft<D extends Draft> {
  /** The name of the `sessionKey` that stores the draft. */
  readonly name: string
  /** The stored input. Undefined if nothing is unsaved. */
  readonly left?: D
  /** Stores the draft on this device. Without an argument, deletes the stored draft. */
  store(draft?: D): void
  /**
   * Calls the server to save the stored draft. Once the server has processed the call, the draft is not restored again,
   * even if the response is lost.
   */
  readonly call: typeof call
  /**
   * Runs `work`, which saves the draft with a server call before its first `await`. Once the server has processed this
   * call, the draft is not restored again.
   */
  trackCalls<Result>(work: () => Result): Result
  /** Deletes the draft, because it was saved or discarded. */
  end(): void
  /** Closes the draft without deleting it, so that the user can continue later. */
  leave(): void
}

interface DraftsOptions<D extends Draft> {
  /** Returns the part of `place` by which `open` finds the draft. Default: the whole `place`. */
  identify?: (place: D['place']) => unknown
  /** Converts a draft that an older version of the application has stored to the current format. */
  migrate?: (draft: D) => D
}

/**
 * Returns the drafts whose names begin with `prefix`. If two windows edit the same thing, each window has its own
 * draft.
 */
export const draftsOf = <D extends Draft>(
  prefix: string,
  { identify = place => place, migrate = draft => draft }: DraftsOptions<D> = {},
) => {
  const keyOf = (name: string) =>
    sessionKey<StoredDraft<D>>(name, { keep: 'account', everywhere: true, isWork: true })

  /** Deletes the drafts that the server has already processed, and returns the names of the others. */
  const deleteProcessed = async (names: readonly string[]) => {
    const sent = names.flatMap(name => keyOf(name).value?.sentAs ?? [])
    const processedIds = sent.length ? await callQuietly('takenCalls', sent).catch(() => []) : []
    return names.filter(name => {
      const isProcessed = processedIds.includes(keyOf(name).value?.sentAs ?? '')
      if (isProcessed) keyOf(name).clear()
      return !isProcessed
    })
  }
  /** Returns the names of the drafts that are stored but open in no window, the newest first. */
  const unfinishedNames = async (isWanted: (place: D['place']) => boolean) => {
    const namesNow = () => storedNames(prefix).filter(name => isWanted(keyOf(name).value!.place))
    if (!namesNow().length) return []
    const claimed = await claimedNames()
    const timeOf = (name: string) => keyOf(name).value?.changedAt?.getTime() ?? 0
    const left = namesNow().filter(name => !claimed.has(name))
    return deleteProcessed(left.sort((one, other) => timeOf(other) - timeOf(one)))
  }

  const openDraft = (name: string, leave: () => void): OpenDraft<D> => {
    const key = keyOf(name)
    const accountId = loadedAccountId()
    let isEnded = false
    let sent: { id: string; method: string } | undefined
    return {
      name,
      get left() {
        return key.value && migrate(key.value)
      },
      store(draft) {
        // Another user may have signed in before this screen is unmounted.
        if (isEnded || loadedAccountId() !== accountId) return
        if (!draft) return key.clear()
        const { changedAt: _, sentAs, ...before } = key.value ?? {}
        key.set({ ...draft, changedAt: new Date(), sentAs: isSame(before, draft) ? sentAs : undefined })
      },
      call(method, ...args) {
        const { value } = key
        const isRepeated = sent?.method === method && sent.id === value?.sentAs
        sent = { method, id: isRepeated ? sent!.id : randomId() }
        if (value) key.set({ ...value, sentAs: sent.id })
        return inForeground(callWithId(sent.id, method, args, { fromOutbox: true }))
      },
      trackCalls: work =>
        collectCallIds(sentAs => {
          if (key.value) key.set({ ...key.value, sentAs })
        }, work),
      end() {
        isEnded = true
        key.clear()
        leave()
      },
      leave,
    }
  }

  const begin = () => {
    const name = prefix + randomId()
    return openDraft(name, claimNew(name))
  }
  /** Opens the newest unfinished draft that `isWanted` accepts. Resolves with undefined if there is no such draft. */
  const resume = async (isWanted: (place: D['place']) => boolean) => {
    for (const name of await unfinishedNames(isWanted)) {
      const leave = await claim(name)
      if (leave) return openDraft(name, leave)
    }
    return undefined
  }

  return {
    begin,
    resume,
    /** Returns the unfinished drafts without opening them. `discard` deletes the draft. */
    async left(isWanted: (place: D['place']) => boolean) {
      const names = await unfinishedNames(isWanted)
      return names.map(name => ({ draft: migrate(keyOf(name).value!), discard: () => keyOf(name).clear() }))
    },
    /** Opens the unfinished draft of this `place`, or begins a new draft. */
    async open(place: D['place']) {
      const thing = identify(place)
      return (await resume(other => isSame(identify(other), thing))) ?? begin()
    },
  }
}
export type Drafts<D extends Draft> = ReturnType<typeof draftsOf<D>>
