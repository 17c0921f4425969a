import { LeftOpen } from '../messages/leftOpen'

/** Some calls of a series have failed; `cause` is the first failure. */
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
 * Makes one call after the other, goes on after a failure, and reports one result for all. What somebody would rather
 * leave as it is, once asked, is no failure.
 */
export const series = async <Result>(calls: (() => Promise<Result>)[]) => {
  const results: Result[] = []
  const failures: unknown[] = []
  const left: LeftOpen[] = []
  for (const call of calls) {
    try {
      results.push(await call())
    } catch (failure) {
      if (failure instanceof LeftOpen) left.push(failure)
      else failures.push(failure)
    }
  }
  if (left.length && left.length === calls.length) throw left[0]
  if (!failures.length) return results
  throw calls.length === 1
    ? failures[0]
    : new PartlyDone(results.length, calls.length - left.length, failures[0])
}
