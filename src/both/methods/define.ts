import type { CheckedArgs, MethodName, MethodResult } from '../contract'
import type { Client } from '../contract/clients'
import type { Professional, Role } from '../contract/core'
import type { Tables } from '../tables'

/** Who calls, as both sides know it. */
export interface Person {
  readonly userId?: string
  readonly role?: Role
  readonly professional?: Professional
  readonly client?: Client
  /** The team owner's professional id, which the whole team's work carries. */
  readonly teamId?: string
}

export interface Setting {
  readonly db: Tables
  readonly caller: Person
  /** Gives the same ids on the page and on the server. */
  readonly newId: () => string
  readonly now: Date
}

/** `void` for a method that only does something. */
export type Answer<N extends MethodName> = [MethodResult<N>] extends [undefined] ? void : MethodResult<N>

export type SharedMethods = {
  [N in MethodName]: (setting: Setting, ...args: CheckedArgs<N>) => Answer<N>
}

export const defineSharedMethods = <N extends MethodName = never>(bodies: Pick<SharedMethods, N>) => bodies
