import { series } from './series'

/**
 * Makes the calls of a series. When some of them fail, the next try with the same input makes only those that are
 * still missing: nothing stands on a calendar twice.
 */
export const resumableSeries = () => {
  let input: string | undefined
  let waiting: (() => Promise<unknown>)[] = []
  return async (key: string, callsFor: () => (() => Promise<unknown>)[]) => {
    if (key !== input || !waiting.length) waiting = callsFor()
    input = key
    const now = [...waiting]
    await series(
      now.map(call => async () => {
        await call()
        waiting.splice(waiting.indexOf(call), 1)
      }),
    )
  }
}
