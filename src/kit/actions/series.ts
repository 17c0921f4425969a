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

/** Makes one call after the other, goes on after a failure, and reports one result for all. */
export const series = async <Result>(calls: (() => Promise<Result>)[]) => {
  const results: Result[] = []
  const failures: unknown[] = []
  for (const call of calls) {
    try {
      results.push(await call())
    } catch (failure) {
      failures.push(failure)
    }
  }
  if (!failures.length) return results
  throw calls.length === 1 ? failures[0] : new PartlyDone(results.length, calls.length, failures[0])
}
