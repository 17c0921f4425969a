import { shallowRef } from 'vue'
import type { MethodArgs, MethodName } from '@/both/contract'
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
 * method did; it rejects with `Refused`, `Offline` (nothing was sent) or `NoAnswer` (nobody knows).
 */
export const callQuietly = async <N extends MethodName>(
  name: N,
  ...args: MethodArgs<N>
): Promise<Answer<N>> => {
  loading ??= loadPredictions().catch(() => (loading = undefined))
  const prediction = server.state.value === 'online' ? predictions?.predict(name, args) : undefined
  try {
    return (await server.call(name, args, prediction?.seed)) as Answer<N>
  } finally {
    prediction?.end()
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
