import type { CheckedArgs, MethodName, MethodResult } from '../contract'
import type { Client } from '../contract/clients'
import type { Professional, Role } from '../contract/core'
import type { Tables } from '../tables'

/** The user who calls a method. The page and the server both know these fields. */
export interface Person {
  readonly userId?: string
  readonly role?: Role
  readonly professional?: Professional
  readonly client?: Client
  /** The professional id of the team's owner. Documents of the whole team contain this id. */
  readonly teamId?: string
}

/** The first argument of every shared method. */
export interface MethodContext {
  readonly db: Tables
  readonly caller: Person
  /** Creates an id for a new document. The page and the server get the same ids for the same call. */
  readonly newId: () => string
  readonly now: Date
}

/** The return type of a method. `void` if the contract declares no result. */
export type Answer<N extends MethodName> = [MethodResult<N>] extends [undefined] ? void : MethodResult<N>

export type SharedMethods = {
  [N in MethodName]: (setting: MethodContext, ...args: CheckedArgs<N>) => Answer<N>
}

export const defineSharedMethods = <N extends MethodName = never>(bodies: Pick<SharedMethods, N>) => bodies
