/**
 * Remembers which user has caused the running code, also after an `await`. Due work, mails and checks before a commit
 * get the user from `currentCaller`, so that the caller is not passed through every function.
 */
import { AsyncLocalStorage } from 'node:async_hooks'
import type { Professional } from '@/both/contract/core'
import type { Requester } from '../store/serverTables'
import { db } from '../store/store'
import { setRequesters } from '../work/dueWork'
import { Caller } from './caller'
import { hasLeftTeam } from './signIns'

const causer = new AsyncLocalStorage<Caller | undefined>()

/** Runs `work`. Code that `work` calls gets this caller from `currentCaller`, also after an `await`. */
export const runAsCaller = <T>(caller: Caller | undefined, work: () => T): T => causer.run(caller, work)

/** Returns the caller whose call is running. Undefined for work that the server does on its own. */
export const currentCaller = () => causer.getStore()

const isActive = (userId: string) => !!db.Users.findOne(userId) && !hasLeftTeam(userId)

/**
 * Creates a caller for a user who may be offline. If the user's account was deleted, or the user has left the team, the
 * caller is the team's owner.
 */
export function callerFor({ userId, teamId }: Requester) {
  const isGone = !!userId && !isActive(userId)
  const actor = isGone && teamId ? db.Professionals.findOne(teamId)?.userId : userId
  return new Caller({ userId: actor, network: '', signIn: () => undefined, signOut: () => undefined })
}

/** Creates a caller for a member of a team, or for the team's owner if the member has left. */
export const callerForMember = ({ _id, userId, subscriptionData }: Professional) =>
  callerFor({ userId, teamId: subscriptionData?.teamProfessional ?? _id })

setRequesters({
  current: () => {
    const { userId, teamId } = currentCaller() ?? {}
    return currentCaller() && { userId, teamId }
  },
  runAs: (asker, work) => runAsCaller(asker && callerFor(asker), work),
})
