/**
 * Tells which user has caused the running code, also after an `await`. Due work, mails and checks before a commit ask
 * for it with `currentCaller`, so that the caller is not passed through every function.
 */
import { AsyncLocalStorage } from 'node:async_hooks'
import type { Professional } from '@/both/contract/core'
import type { Requester } from '../store/serverTables'
import { db } from '../store/store'
import { setRequesters } from '../work/dueWork'
import { Caller } from './caller'
import { hasLeftTeam } from './signIns'

const causer = new AsyncLocalStorage<Caller | undefined>()

/** Runs work as caused by this caller. That includes its mails, and everything after an `await`. */
export const runAsCaller = <T>(caller: Caller | undefined, work: () => T): T => causer.run(caller, work)

/** Returns the caller whose call is running. Undefined for work that the server does on its own. */
export const currentCaller = () => causer.getStore()

const isThere = (userId: string) => !!db.Users.findOne(userId) && !hasLeftTeam(userId)

/**
 * Creates a caller for a user who may be offline. If the account was deleted or has left the team, the team's owner
 * takes its place.
 */
export function inPlaceOf({ userId, teamId }: Requester) {
  const isGone = !!userId && !isThere(userId)
  const actor = isGone && teamId ? db.Professionals.findOne(teamId)?.userId : userId
  return new Caller({ userId: actor, network: '', enter: () => undefined, leave: () => undefined })
}

/** Creates a caller for a member of a team. If the member has left, the team's owner takes their place. */
export const inPlaceOfMember = ({ _id, userId, subscriptionData }: Professional) =>
  inPlaceOf({ userId, teamId: subscriptionData?.teamProfessional ?? _id })

setRequesters({
  current: () => {
    const { userId, teamId } = currentCaller() ?? {}
    return currentCaller() && { userId, teamId }
  },
  runAs: (asker, work) => runAsCaller(asker && inPlaceOf(asker), work),
})
