/**
 * Calls the methods of the server. `call` shows that the page is busy, `callQuietly` does not. If page and server share
 * the code of a method, the page shows the result before the server has answered (`predictions.ts`). If a call would
 * delete something that has changed since the user saw it, the server refuses the call. The page then asks the user,
 * and sends the call again (`seenDocuments.ts`).
 */
import { shallowRef } from 'vue'
import type { MethodArgs, MethodName } from '@/both/contract'
import { randomId } from '@/both/ids'
import type { Answer } from '@/both/methods/define'
import type { News } from '@/both/seen'
import type { CallOptions } from './adapter'
import { Refused } from './errors'
import { markOwnChangesAsSeen, seenOf, withNews } from './seenDocuments'
import { server } from './server'

/** The number of calls that the user is waiting for. If there are any, the page shows that it is busy. */
export const runningForegroundCalls = shallowRef(0)

let predictions: typeof import('./predictions') | undefined
let loading: Promise<void> | undefined

/**
 * Loads the code that shows the expected result of a call before the server has answered. Started by the first call.
 */
const loadPredictions = async () => {
  predictions = await import('./predictions')
}

/** The `listener` that was passed to `collectCallIds`, while `collectCallIds` is running. */
let callIdListener: ((id: string) => void) | undefined
/**
 * Calls `listener` with the id of each call that `work` makes before its first `await`. A draft stores the id, to find
 * out later whether the server has received the call. The server remembers these ids for weeks.
 */
export const collectCallIds = <Result>(listener: typeof callIdListener, work: () => Result): Result => {
  const before = callIdListener
  callIdListener = listener
  try {
    return work()
  } finally {
    callIdListener = before
  }
}

/**
 * `collectCallIds` misses calls that are made after an `await`. To include them, call `keepCollectingCallIds` before
 * the `await`, and make the calls inside the function that it returns.
 */
export const keepCollectingCallIds = () => {
  const listener = callIdListener
  return <Result>(work: () => Result) => collectCallIds(listener, work)
}

/** Makes a call with a given id. The server runs calls with the same id only once. */
export const callWithId = async <N extends MethodName>(
  id: string,
  name: N,
  args: MethodArgs<N>,
  callerOptions?: CallOptions,
): Promise<Answer<N>> => {
  const options = callIdListener ? { ...callerOptions, fromOutbox: true } : callerOptions
  callIdListener?.(id)
  loading ??= loadPredictions().catch(() => (loading = undefined))
  const endPrediction = predictions?.predict(name, args, id)
  try {
    return (await server.call(name, args, id, options)) as Answer<N>
  } finally {
    endPrediction?.()
  }
}

/** Shows that the page is busy until `answer` has settled. */
export const inForeground = async <Result>(answer: Promise<Result>) => {
  runningForegroundCalls.value++
  try {
    return await answer
  } finally {
    runningForegroundCalls.value--
  }
}

let askUser: ((news: News) => Promise<unknown>) | undefined
/**
 * Registers the function that asks the user whether to repeat a call that the server has refused, because others have
 * changed something. `ask` rejects if the user does not want to repeat the call.
 */
export const onNews = (ask: typeof askUser) => void (askUser = ask)

/**
 * Makes a call, and tells the server what the user saw of the documents in the arguments. If the documents have changed
 * since, the server may refuse the call. The page then asks the user, and makes the call again.
 */
const callWithSeenState = async <N extends MethodName>(
  name: N,
  args: MethodArgs<N>,
  waitFor: <Result>(answer: Promise<Result>) => Promise<Result>,
) => {
  const withCallIdListener = keepCollectingCallIds()
  const markAsSeen = markOwnChangesAsSeen(args)
  for (let seen = seenOf(args); ;) {
    try {
      const answer = await waitFor(withCallIdListener(() => callWithId(randomId(), name, args, { seen })))
      markAsSeen()
      return answer
    } catch (error) {
      const news = error instanceof Refused && error.more.news
      if (!news || !askUser) throw error
      await askUser(news)
      seen = withNews(seen, news)
    }
  }
}

/**
 * Calls the server without showing that the page is busy. Resolves once the documents on the page show the result, even
 * if the connection was lost in between. Rejects with `Refused` or `Offline`.
 */
export const callQuietly = <N extends MethodName>(name: N, ...args: MethodArgs<N>) =>
  callWithSeenState(name, args, answer => answer)

/** Calls the server, and shows that the page is busy. */
export const call: typeof callQuietly = (name, ...args) => callWithSeenState(name, args, inForeground)
