import type { CheckedArgs, MethodName } from '@/both/contract'
import { sharedMethods, type SharedMethodName } from '@/both/methods'
import type { Answer, SharedMethods } from '@/both/methods/define'
import { now } from '../time/clock'
import { db } from '../store/store'
import type { Caller } from './caller'

/**
 * A plain body runs in one transaction. An `async` one does its waiting first, and gives the function that then
 * writes and answers in one.
 */
type Body<N extends MethodName> = (
  caller: Caller,
  ...args: CheckedArgs<N>
) => Answer<N> | Promise<() => Answer<N>>
export type MethodTable = { [N in MethodName]: Body<N> }

export const defineMethods = <N extends MethodName>(table: Pick<MethodTable, N>) => table

/** The body that the page predicts with; `allow` refuses whoever may not call it. */
export const shared =
  <N extends SharedMethodName>(name: N, allow: (caller: Caller, ...args: CheckedArgs<N>) => unknown) =>
  (caller: Caller, ...args: CheckedArgs<N>) => {
    allow(caller, ...args)
    const body = (sharedMethods as SharedMethods)[name]
    return body({ db, caller, newId: caller.newId, now: now() }, ...args)
  }
