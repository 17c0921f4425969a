/**
 * Runs the methods and publications that pages call. `src/both/contract` declares who may call them, how often, and
 * with which arguments. This file checks every call against these declarations, and then runs a function from
 * `server/areas`. `connection.ts` receives the calls.
 */
import { types } from 'node:util'
import { z } from 'zod'
import * as contract from '@/both/contract'
import type { Limit, Who } from '@/both/contract/define'
import type { Seen } from '@/both/seen'
import { logLongWork } from '../work/longWork'
import { lengthWritten, transaction } from '../store/store'
import { storeResult, runOnce } from './answers'
import { countCall, countStored } from './attempts'
import { Caller, type PageConnection } from '../rights/caller'
import { runAsCaller } from '../rights/currentCaller'
import { isRemovedName, currentArguments, currentName } from './formerNames'
import type { MethodTable } from './methods'
import { checkIds, withoutHiddenIds } from '../rights/argumentIds'
import type { Delivery, PublicationTable } from './publications'
import { takePlannedRefusal } from './testRefusals'
import { refuse } from '../rights/refuse'
import { admit } from '../rights/rights'
import { readArguments } from './olderArguments'

/** The functions that run for each method and publication, by the names in the contract. */
export interface Bodies {
  readonly methods: MethodTable
  readonly publications: PublicationTable
}

type Declared = { who: Who | readonly Who[]; limit?: Limit; args: z.ZodType<unknown[]> }

const findDeclaration = <D extends Declared>(declared: Record<string, D>, name: string): D =>
  Object.hasOwn(declared, name) ? declared[name]! : refuse('unknownName')

/**
 * Whether the contract refuses a text, a list or a whole argument because it is too long. False for numbers that are
 * too high, and for surplus arguments.
 */
const isTooLong = (issue: z.core.$ZodIssue) =>
  issue.code === 'custom'
    ? !!issue.params?.isTooMuch
    : issue.code === 'too_big' && issue.origin !== 'number' && issue.path.length > 0

const refuseTooLong = (issue: z.core.$ZodIssue) => {
  const field = issue.path.findLast(part => typeof part === 'string')
  const most = issue.code === 'too_big' ? Number(issue.maximum) : undefined
  return refuse('tooLong', { tooLong: { field, most } })
}

const isDateOutOfRange = (issue: z.core.$ZodIssue) =>
  (issue.code === 'too_big' || issue.code === 'too_small') && issue.origin === 'date'

const checkArguments = (declared: Declared, name: string, args: unknown[], userId?: string) => {
  const { success, data, error } = readArguments(declared.args, args, userId)
  if (success) return data
  if (error.issues.every(isDateOutOfRange)) return refuse('badDate')
  if (error.issues.every(isTooLong)) return refuseTooLong(error.issues[0]!)
  const faults = z.prettifyError({ issues: error.issues.slice(0, 5) })
  return refuse('badInput', { reason: `Wrong arguments for "${name}": ${faults}` })
}

/** Refuses the call if the contract does not admit the caller, or if there were too many calls. */
const checkAccess = (caller: Caller, { who, limit }: Declared) => {
  admit(caller, who)
  if (limit) countCall(caller, limit)
}

/**
 * The number of characters that one call may add to the stored documents. A long workout on every day of half a year
 * needs that much.
 */
const LONGEST_NEW_TEXT = 30_000_000

type AnyMethod = (caller: Caller, ...args: unknown[]) => unknown

async function runMethod(methods: MethodTable, caller: Caller, called: string, args: unknown[]) {
  if (isRemovedName(called)) return countCall(caller, 'pageLoads')
  const name = currentName(called)
  const declared = findDeclaration(contract.methods, name)
  checkAccess(caller, declared)
  const given = checkArguments(declared, name, currentArguments(called, args), caller.userId)
  checkIds(caller, declared.args, given)
  const refusal = takePlannedRefusal(name)
  if (refusal) refuse(refusal.code, { reason: refusal.reason })

  const body = methods[name as contract.MethodName] as AnyMethod
  const run = () => body(caller, ...given)
  const finish = types.isAsyncFunction(body) ? ((await logLongWork(name, run)) as typeof run) : run
  return logLongWork(name, () =>
    transaction(() => {
      // Checked inside the transaction: if the result breaks the contract, the writes are undone.
      const result = declared.result.parse(finish())
      storeResult(caller, name, result)
      // Does not count what visitors store. Their calls have other limits, and this limit must never prevent them from
      // signing in.
      if (caller.userId)
        countStored({ userId: caller.userId, network: caller.connection.network }, lengthWritten())
      return result
    }, LONGEST_NEW_TEXT),
  )
}

/** Runs a method and returns its result. A call that is repeated with the same id does not run again. */
export const callMethod = async (
  { methods }: Bodies,
  connection: PageConnection,
  name: string,
  args: unknown[],
  id: string,
  fromOutbox?: boolean,
  seen?: readonly Seen[],
) => {
  const caller = new Caller(connection, id, fromOutbox, seen)
  return runOnce(caller, name, () => runAsCaller(caller, () => runMethod(methods, caller, name, args)))
}

type AnyPublication = (caller: Caller, ...args: unknown[]) => Delivery<contract.PublicationName>

/**
 * Checks a new subscription. The returned function `run` reads the documents to send. It is called again after each
 * change that may concern these documents.
 */
export function preparePublication(
  { publications }: Bodies,
  connection: PageConnection,
  asked: string,
  args: unknown[],
) {
  const name = currentName(asked)
  if (isRemovedName(name)) {
    countCall(new Caller(connection), 'pageLoads')
    return { name, collections: [], run: () => ({}) }
  }
  const declared = findDeclaration(contract.publications, name)
  checkAccess(new Caller(connection), declared)
  const given = checkArguments(declared, name, args, connection.userId)
  const body = publications[name as contract.PublicationName] as AnyPublication
  const run = () => {
    const caller = new Caller(connection)
    // Checks the permission on every run, because another user may have signed in, or the owner may have changed the
    // permissions.
    admit(caller, declared.who)
    const seen = withoutHiddenIds(caller, declared.args, given)
    return seen ? body(caller, ...seen) : {}
  }
  return { name, collections: declared.collections, run }
}
