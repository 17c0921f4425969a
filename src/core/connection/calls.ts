import { shallowRef } from 'vue'
import type { MethodArgs, MethodName } from '@/both/contract'
import { randomId } from '@/both/ids'
import type { Answer } from '@/both/methods/define'
import type { News } from '@/both/seen'
import type { CallOptions } from './adapter'
import { Refused } from './errors'
import { followOwnDeed, seenOf, withNews } from './onShow'
import { server } from './server'

/** How many calls somebody is waiting for; the page shows that it is busy meanwhile. */
export const runningForegroundCalls = shallowRef(0)

let predictions: typeof import('./predictions') | undefined
let loading: Promise<void> | undefined

/** The calls made before this has arrived do without a prediction. */
const loadPredictions = async () => {
  predictions = await import('./predictions')
}

let hear: ((id: string) => void) | undefined
/** Tells the ids of the calls that `work` makes before it first waits. The server knows them for weeks. */
export const hearCalls = <Result>(listener: typeof hear, work: () => Result): Result => {
  const before = hear
  hear = listener
  try {
    return work()
  } finally {
    hear = before
  }
}

/** For a call that has to wait for something first: `work` is heard as if it came at once. */
export const hearLater = () => {
  const listener = hear
  return <Result>(work: () => Result) => hearCalls(listener, work)
}

/** Calls the server under an id by which it knows a call that is repeated. */
export const callAs = async <N extends MethodName>(
  id: string,
  name: N,
  args: MethodArgs<N>,
  given?: CallOptions,
): Promise<Answer<N>> => {
  const options = hear ? { ...given, fromOutbox: true } : given
  hear?.(id)
  loading ??= loadPredictions().catch(() => (loading = undefined))
  const endPrediction = predictions?.predict(name, args, id)
  try {
    return (await server.call(name, args, id, options)) as Answer<N>
  } finally {
    endPrediction?.()
  }
}

/** Shows that the page is busy until the answer is there. */
export const inForeground = async <Result>(answer: Promise<Result>) => {
  runningForegroundCalls.value++
  try {
    return await answer
  } finally {
    runningForegroundCalls.value--
  }
}

let askAgain: ((news: News) => Promise<unknown>) | undefined
/** Tells the user what has come meanwhile, and rejects when the user leaves it at that. */
export const onNews = (ask: typeof askAgain) => void (askAgain = ask)

/** Whoever takes something away that has changed since it was on show is asked once more, whatever the call. */
const callSeeing = async <N extends MethodName>(
  name: N,
  args: MethodArgs<N>,
  waitFor: <Result>(answer: Promise<Result>) => Promise<Result>,
) => {
  const heard = hearLater()
  const learn = followOwnDeed(args)
  for (let seen = seenOf(args); ;) {
    try {
      const answer = await waitFor(heard(() => callAs(randomId(), name, args, { seen })))
      learn()
      return answer
    } catch (error) {
      const news = error instanceof Refused && error.more.news
      if (!news || !askAgain) throw error
      await askAgain(news)
      seen = withNews(seen, news)
    }
  }
}

/**
 * Calls the server without a sign on the page. The promise settles once the documents at hand show what the
 * method did, however often the connection breaks meanwhile; it rejects with `Refused` or `Offline`.
 */
export const callQuietly = <N extends MethodName>(name: N, ...args: MethodArgs<N>) =>
  callSeeing(name, args, answer => answer)

/** Calls the server while the user waits. */
export const call: typeof callQuietly = (name, ...args) => callSeeing(name, args, inForeground)
