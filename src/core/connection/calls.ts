import { shallowRef } from 'vue'
import type { MethodArgs, MethodName } from '@/both/contract'
import { randomId } from '@/both/ids'
import type { Answer } from '@/both/methods/define'
import type { CallOptions } from './adapter'
import { server } from './server'

/** How many calls somebody is waiting for; the page shows that it is busy meanwhile. */
export const runningForegroundCalls = shallowRef(0)

let predictions: typeof import('./predictions') | undefined
let loading: Promise<void> | undefined

/** The calls made before this has arrived do without a prediction. */
const loadPredictions = async () => {
  predictions = await import('./predictions')
}

/** Calls the server under an id by which it knows a call that is repeated. */
export const callAs = async <N extends MethodName>(
  id: string,
  name: N,
  args: MethodArgs<N>,
  options?: CallOptions,
): Promise<Answer<N>> => {
  loading ??= loadPredictions().catch(() => (loading = undefined))
  const endPrediction = predictions?.predict(name, args, id)
  try {
    return (await server.call(name, args, id, options)) as Answer<N>
  } finally {
    endPrediction?.()
  }
}

/**
 * Calls the server without a sign on the page. The promise settles once the documents at hand show what the
 * method did, however often the connection breaks meanwhile; it rejects with `Refused` or `Offline`.
 */
export const callQuietly = <N extends MethodName>(name: N, ...args: MethodArgs<N>) =>
  callAs(randomId(), name, args)

/** Shows that the page is busy until the answer is there. */
export const inForeground = async <Result>(answer: Promise<Result>) => {
  runningForegroundCalls.value++
  try {
    return await answer
  } finally {
    runningForegroundCalls.value--
  }
}

/** Calls the server while the user waits. */
export const call: typeof callQuietly = (name, ...args) => inForeground(callQuietly(name, ...args))
