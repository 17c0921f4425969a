import { AsyncLocalStorage } from 'node:async_hooks'

/** In ms. Work that blocks the server for longer is logged. Use `inSlices` for work on many documents. */
const LONGEST = 200

const names = new AsyncLocalStorage<string>()
/** Returns the name with which `logLongWork` runs the current code, also after an `await`. */
export const currentWorkName = () => names.getStore() ?? 'something'

let isWatched = false
export const setLongWorkLog = (isOn: boolean) => void (isWatched = isOn)

/** Runs the work and, in test mode, logs its name if it blocked the server for too long. */
export function logLongWork<T>(name: string, work: () => T): T {
  if (!isWatched) return work()
  const started = performance.now()
  try {
    return names.run(name, work)
  } finally {
    const time = Math.round(performance.now() - started)
    if (time > LONGEST) console.warn(`"${name}" blocked the server for ${time} ms`)
  }
}
