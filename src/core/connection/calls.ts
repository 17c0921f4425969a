import { shallowRef } from 'vue'
import type { MethodArgs, MethodName } from '@/both/contract'
import { randomId } from '@/both/ids'
import type { Answer } from '@/both/methods/define'
import { server } from './server'

/** How many calls somebody is waiting for; the page shows that it is busy meanwhile. */
export const runningForegroundCalls = shallowRef(0)

let predictions: typeof import('./predictions') | undefined
let loading: Promise<void> | undefined

/** The calls made before this has arrived do without a prediction. */
const loadPredictions = async () => {
  predictions = await import('./predictions')
}

/**
 * Calls the server without a sign on the page. The promise settles once the documents at hand show what the
 * method did, however often the connection breaks meanwhile; it rejects with `Refused` or `Offline`.
 */
export const callQuietly = async <N extends MethodName>(
  name: N,
  ...args: MethodArgs<N>
): Promise<Answer<N>> => {
  loading ??= loadPredictions().catch(() => (loading = undefined))
  const id = randomId()
  const endPrediction = predictions?.predict(name, args, id)
  try {
    return (await server.call(name, args, id)) as Answer<N>
  } finally {
    endPrediction?.()
  }
}

/** Calls the server while the user waits. */
export const call: typeof callQuietly = async (name, ...args) => {
  runningForegroundCalls.value++
  try {
    return await callQuietly(name, ...args)
  } finally {
    runningForegroundCalls.value--
  }
}
