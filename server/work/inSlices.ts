import { setImmediate as yieldToOthers } from 'node:timers/promises'
import { currentWorkName, logLongWork } from './longWork'
import { transaction } from '../store/store'

/** In ms. After this time, the remaining items are left to the next transaction. */
const LONGEST = 20

/**
 * Calls `work` for each item, in many short transactions, so that the server can answer requests between them. If an
 * item throws, its transaction is undone and the remaining items are skipped. Earlier transactions stay, so `work` must
 * be safe to repeat.
 */
export async function inSlices<T>(items: readonly T[], work: (item: T) => void) {
  for (let done = 0; done < items.length; await yieldToOthers()) {
    const end = performance.now() + LONGEST
    logLongWork(currentWorkName(), () =>
      transaction(() => {
        do work(items[done++]!)
        while (done < items.length && performance.now() < end)
      }),
    )
  }
}
