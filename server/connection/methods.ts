import type { CheckedArgs, MethodName } from '@/both/contract'
import { sharedMethods, type SharedMethodName } from '@/both/methods'
import type { Answer, SharedMethods } from '@/both/methods/define'
import { now } from '../time/clock'
import { db } from '../store/store'
import type { Caller } from '../rights/caller'

/**
 * The function of a method. A plain function runs in one transaction. An `async` function runs without a transaction,
 * so it can use `await`. It returns a second function, which runs in one transaction, writes, and returns the result.
 */
type Body<N extends MethodName> = (
  caller: Caller,
  ...args: CheckedArgs<N>
) => Answer<N> | Promise<() => Answer<N>>
export type MethodTable = { [N in MethodName]: Body<N> }

export const defineMethods = <N extends MethodName>(table: Pick<MethodTable, N>) => table

/**
 * Creates a method from the function in `src/both/methods` that the page also runs, to predict the result. `allow` must
 * refuse callers who may not call the method.
 */
export const predictedMethod =
  <N extends SharedMethodName>(name: N, allow: (caller: Caller, ...args: CheckedArgs<N>) => unknown) =>
  (caller: Caller, ...args: CheckedArgs<N>) => {
    allow(caller, ...args)
    const body = (sharedMethods as SharedMethods)[name]
    return body({ db, caller, newId: caller.newId, now: now() }, ...args)
  }
