import {
  computed,
  effectScope,
  getCurrentScope,
  onScopeDispose,
  shallowRef,
  watch,
  type ComputedRef,
  type ShallowRef,
} from 'vue'
import type { CountName, PublicationArgs, PublicationName } from '@/both/contract'
import type { Collection } from '@/collections'
import { keepCollectingCallIds } from './calls'
import { shareSubscription, subscriptionKey, type SubscriptionUse } from './runningSubscriptions'
import type { Refused } from './errors'

export interface Subscription<N extends PublicationName = PublicationName> {
  /** Whether all documents for the current arguments have arrived. */
  readonly ready: boolean
  readonly error: Refused | undefined
  /** A count that the server sends. 0 until the count has arrived. */
  count(name: CountName<N>): number
  /** The documents of this subscription, in the order of the server. */
  find<D extends { _id: string }>(collection: Collection<D>): readonly D[]
}

/**
 * Returns two subscriptions. `newest` has the newest arguments. `shown` has the documents that components see. `shown`
 * changes to `newest` only when the documents of `newest` have arrived or were refused.
 */
const followKey = (key: () => string | undefined) => {
  const newest = shallowRef<SubscriptionUse>()
  const shown = shallowRef<SubscriptionUse>()

  const setNewest = (next: SubscriptionUse | undefined) => {
    if (newest.value !== shown.value) newest.value?.release()
    newest.value = next
  }
  const show = () => {
    if (shown.value === newest.value) return
    shown.value?.release()
    shown.value = newest.value
  }
  const isSettled = () => !newest.value || newest.value.state.ready || !!newest.value.state.error

  watch(key, next => setNewest(next === undefined ? undefined : shareSubscription(next, shown.value)), {
    immediate: true,
  })
  watch([newest, isSettled], ([, settled]) => settled && show(), { immediate: true, flush: 'sync' })
  if (getCurrentScope()) {
    onScopeDispose(() => {
      setNewest(undefined)
      show()
    })
  }
  return { newest, shown }
}

/** Returns the `find` of a subscription. Its lists are cached, one for each collection. */
const listsOf = (shown: ShallowRef<SubscriptionUse | undefined>): Subscription['find'] => {
  const lists = new Map<unknown, ComputedRef<readonly unknown[]>>()
  return <D extends { _id: string }>(collection: Collection<D>) => {
    let list = lists.get(collection) as ComputedRef<readonly D[]> | undefined
    if (!list) {
      const ids = () => shown.value?.state.ids[collection.collection] ?? []
      list = computed(() => ids().flatMap(id => collection.findOne(id) ?? []))
      lists.set(collection, list)
    }
    return list.value
  }
}

/**
 * Subscribes for as long as the calling component or scope exists:
 *
 *     const team = subscribe('teamProfessional', () => (isRole('collaborator') ? [] : undefined))
 *     const [owner] = team.find(Professionals)
 *
 * The arguments are reactive. `undefined` instead of a list means no subscription. When the arguments change, the old
 * documents stay until the new documents have arrived.
 */
export const subscribe = <N extends PublicationName>(
  name: N,
  ...[args]: [] extends PublicationArgs<N>
    ? [args?: () => PublicationArgs<N> | undefined]
    : [args: () => PublicationArgs<N> | undefined]
): Subscription<N> => {
  const key = computed(() => {
    const given = args ? args() : []
    return given && subscriptionKey(name, given)
  })
  const { newest, shown } = followKey(() => key.value)
  return {
    get ready() {
      return shown.value?.key === key.value && !!shown.value?.state.ready
    },
    get error() {
      return newest.value?.state.error
    },
    count: count => shown.value?.state.counts[count] ?? 0,
    find: listsOf(shown),
  }
}

/** Subscribes, runs `work` once the documents have arrived, and then ends the subscription. */
export const withSubscription = async <N extends PublicationName, Result>(
  name: N,
  args: PublicationArgs<N>,
  work: (needed: Subscription) => Result,
) => {
  const withCallIdListener = keepCollectingCallIds()
  const scope = effectScope(true)
  const needed = scope.run(() => subscribe(name, () => args))!
  try {
    await new Promise<void>((resolve, reject) =>
      scope.run(() =>
        watch(
          () => [needed.ready, needed.error] as const,
          ([ready, error]) => (error ? reject(error) : ready && resolve()),
          { immediate: true },
        ),
      ),
    )
    return await withCallIdListener(() => work(needed))
  } finally {
    scope.stop()
  }
}

/** A subscription that never ends, for documents that the whole application needs. */
export const subscribeForever = <N extends PublicationName>(name: N, ...args: PublicationArgs<N>) =>
  effectScope(true).run(() => subscribe(name, () => args))!
