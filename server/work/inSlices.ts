import { setImmediate as letOthersIn } from 'node:timers/promises'
import { partOf, watched } from './longWork'
import { transaction } from '../store/store'

/** For so long others may be kept waiting, in ms. */
const LONGEST = 20

/**
 * Does the same with many documents, in one transaction after the other, and lets others in between. When it
 * breaks off, what is done stays done: it must be possible to ask for all of it once more.
 */
export async function inSlices<T>(items: readonly T[], work: (item: T) => void) {
  for (let done = 0; done < items.length; await letOthersIn()) {
    const end = performance.now() + LONGEST
    watched(partOf(), () =>
      transaction(() => {
        do work(items[done++]!)
        while (done < items.length && performance.now() < end)
      }),
    )
  }
}
