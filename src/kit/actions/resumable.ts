import { Refused } from '@/core/connection/errors'
import { series } from './series'

/** Takes back what a call has made. */
export type Undo = () => Promise<unknown>
/** What can only be made alone needs no way back: it is there, or it has failed. */
export type Making = () => Promise<Undo | void>

/** What somebody has deleted meanwhile is gone as well. */
const takeBack = (undo: Undo) =>
  undo().catch(reason => {
    if (!(reason instanceof Refused && reason.code === 'notFound')) throw reason
  })

/**
 * Makes the calls of a series. When some of them fail, the next try with the same input makes only those that are
 * still missing; with another input, what is there gives way first: nothing stands on a calendar twice.
 */
export const resumableSeries = () => {
  let input: string | undefined
  let waiting: Making[] = []
  let made: Undo[] = []
  return async (key: string, callsFor: () => Making[]) => {
    if (key !== input) {
      input = undefined
      for (const undo of [...made]) {
        await takeBack(undo)
        made.shift()
      }
      waiting = callsFor()
      input = key
    }
    await series(
      [...waiting].map(call => async () => {
        const undo = await call()
        if (undo) made.push(undo)
        waiting.splice(waiting.indexOf(call), 1)
      }),
    )
    input = undefined
    made = []
  }
}
