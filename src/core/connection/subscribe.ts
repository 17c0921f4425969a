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
import { shareSubscription, subscriptionKey, type Hold } from './delivery'
import type { Refused } from './errors'

export interface Subscription<N extends PublicationName = PublicationName> {
  /** Whether all documents for the current arguments have arrived. */
  readonly ready: boolean
  readonly error: Refused | undefined
  /** A count that the server sends. 0 until it has arrived. */
  count(name: CountName<N>): number
  /** The documents of this subscription, in the order of the server. */
  find<D extends { _id: string }>(collection: Collection<D>): readonly D[]
}

/**
 * Returns two subscriptions. `wanted` is the one for the newest arguments. `shown` is the one whose documents
 * components see: the previous one until the documents of `wanted` have arrived or were refused, and then `wanted`.
 */
const followWish = (wish: () => string | undefined) => {
  const wanted = shallowRef<Hold>()
  const shown = shallowRef<Hold>()

  const want = (next: Hold | undefined) => {
    if (wanted.value !== shown.value) wanted.value?.release()
    wanted.value = next
  }
  const show = () => {
    if (shown.value === wanted.value) return
    shown.value?.release()
    shown.value = wanted.value
  }
  const isSettled = () => !wanted.value || wanted.value.shown.ready || !!wanted.value.shown.error

  watch(wish, next => want(next === undefined ? undefined : shareSubscription(next, shown.value)), {
    immediate: true,
  })
  watch([wanted, isSettled], ([, settled]) => settled && show(), { immediate: true, flush: 'sync' })
  if (getCurrentScope()) {
    onScopeDispose(() => {
      want(undefined)
      show()
    })
  }
  return { wanted, shown }
}

/** Returns the `find` of a subscription. Its lists are cached, one for each collection. */
const listsOf = (shown: ShallowRef<Hold | undefined>): Subscription['find'] => {
  const lists = new Map<unknown, ComputedRef<readonly unknown[]>>()
  return <D extends { _id: string }>(collection: Collection<D>) => {
    let list = lists.get(collection) as ComputedRef<readonly D[]> | undefined
    if (!list) {
      const ids = () => shown.value?.shown.ids[collection.collection] ?? []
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
 * documents stay until the new ones have arrived.
 */
export const subscribe = <N extends PublicationName>(
  name: N,
  ...[args]: [] extends PublicationArgs<N>
    ? [args?: () => PublicationArgs<N> | undefined]
    : [args: () => PublicationArgs<N> | undefined]
): Subscription<N> => {
  const wish = computed(() => {
    const given = args ? args() : []
    return given && subscriptionKey(name, given)
  })
  const { wanted, shown } = followWish(() => wish.value)
  return {
    get ready() {
      return shown.value?.wish === wish.value && !!shown.value?.shown.ready
    },
    get error() {
      return wanted.value?.shown.error
    },
    count: count => shown.value?.shown.counts[count] ?? 0,
    find: listsOf(shown),
  }
}

/** Subscribes, runs `work` once the documents have arrived, and then ends the subscription. */
export const withSubscription = async <N extends PublicationName, Result>(
  name: N,
  args: PublicationArgs<N>,
  work: (needed: Subscription) => Result,
) => {
  const heard = keepCollectingCallIds()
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
    return await heard(() => work(needed))
  } finally {
    scope.stop()
  }
}

/** A subscription that never ends, for documents that the whole application needs. */
export const subscribeForever = <N extends PublicationName>(name: N, ...args: PublicationArgs<N>) =>
  effectScope(true).run(() => subscribe(name, () => args))!
