import { AsyncLocalStorage } from 'node:async_hooks'

/** Nobody should wait longer for somebody else's work, in ms. What many documents need goes through `inSlices`. */
const LONGEST = 200

const names = new AsyncLocalStorage<string>()
/** What this is a part of, also after it has waited. */
export const partOf = () => names.getStore() ?? 'something'

let isWatched = false
export const watchLongWork = (isOn: boolean) => void (isWatched = isOn)

/** In test mode, tells the name of what has kept everybody else waiting. */
export function watched<T>(name: string, work: () => T): T {
  if (!isWatched) return work()
  const started = performance.now()
  try {
    return names.run(name, work)
  } finally {
    const time = Math.round(performance.now() - started)
    if (time > LONGEST) console.warn(`"${name}" has kept everybody waiting for ${time} ms`)
  }
}
