import { Canceled } from '../messages/canceled'

/** Thrown by `series` if some of its calls have failed. `cause` is the first error. */
export class PartlyDone extends Error {
  constructor(
    readonly done: number,
    readonly total: number,
    cause: unknown,
  ) {
    super(`${done} of ${total} succeeded`, { cause })
  }
}

/**
 * Makes one call after the other, and continues after a failure. Returns all results, or throws one error for all
 * failures. Calls that the user has canceled are not failures.
 */
export const series = async <Result>(calls: (() => Promise<Result>)[]) => {
  const results: Result[] = []
  const failures: unknown[] = []
  const left: Canceled[] = []
  for (const call of calls) {
    try {
      results.push(await call())
    } catch (failure) {
      if (failure instanceof Canceled) left.push(failure)
      else failures.push(failure)
    }
  }
  if (left.length && left.length === calls.length) throw left[0]
  if (!failures.length) return results
  throw calls.length === 1
    ? failures[0]
    : new PartlyDone(results.length, calls.length - left.length, failures[0])
}
